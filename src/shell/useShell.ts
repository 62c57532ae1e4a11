// Provides the shell to the components that render it. As a prop, its whole state would be printed in every Vue
// warning.
import { inject, provide, type InjectionKey } from 'vue';
import type { Shell } from './createShell';

const key: InjectionKey<Shell> = Symbol('shell');

export const provideShell = (shell: Shell): void => provide(key, shell);

export function useShell(): Shell {
  const shell = inject(key);
  if (!shell) throw new Error('This component belongs into the shell.');
  return shell;
}
