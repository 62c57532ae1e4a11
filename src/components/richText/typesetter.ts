// Loads the large typesetter when the first formula appears. Until then, a formula shows its source.
import { shallowRef } from 'vue';
import { hasClass, type RichNode, textNode } from './nodes';
import { parseFormula } from './parseHtml';

type RenderToString = (typeof import('./katex'))['renderToString'];

const render = shallowRef<RenderToString>();
let loading: Promise<void> | undefined;

async function load(): Promise<void> {
  const { renderToString } = await import('./katex');
  // The fonts are loaded first, so that a formula does not change its size after it has appeared.
  await Promise.allSettled(
    ['1em KaTeX_Main', 'italic 1em KaTeX_Math'].map((font) => document.fonts.load(font)),
  );
  render.value = renderToString;
}

/** Safe to call for every text with a formula. A failed load is tried again with the next one. */
export function loadTypesetter(): Promise<void> {
  return (loading ??= load().catch((reason: unknown) => {
    loading = undefined;
    console.warn('The typesetter did not load; formulas show their source.', reason);
  }));
}

export const typesetterReady = (): boolean => render.value !== undefined;

function tryTypeset(source: string, displayMode: boolean): RichNode[] | undefined {
  try {
    const html = render.value?.(source, {
      displayMode,
      throwOnError: false,
      errorColor: '#5f6570',
      strict: 'ignore',
      maxSize: 50,
    });
    const nodes = parseFormula(html ?? '');
    return nodes.some((node) => hasClass(node, 'katex-error')) ? undefined : nodes;
  } catch {
    return undefined;
  }
}

/** The formula as nodes, or its source where it can't be typeset. */
export function typeset(source: string, { displayMode }: { displayMode: boolean }): RichNode[] {
  if (!render.value) return [textNode(source)];
  // Some commands (align, \tag) work only in display mode, but authors use them in inline formulas too.
  return tryTypeset(source, displayMode) ?? tryTypeset(source, true) ?? [textNode(source)];
}
