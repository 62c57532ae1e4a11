/**
 * Whether this key belongs to the input method, which is composing a word. Safari ends the composition before it reports
 * the return key that confirms the word, so there only the key code 229 shows it.
 */
export function isComposingKey(event: KeyboardEvent): boolean {
  // eslint-disable-next-line @typescript-eslint/no-deprecated -- No newer property tells this in Safari.
  return event.isComposing || event.keyCode === 229;
}
