// The shell for the components that draw it. As a property it would fill every warning of Vue with its whole state.
import { inject, provide, type InjectionKey } from 'vue';
import type { Shell } from './createShell';

const key: InjectionKey<Shell> = Symbol('shell');

export const provideShell = (shell: Shell): void => provide(key, shell);

export function useShell(): Shell {
  const shell = inject(key);
  if (!shell) throw new Error('This component belongs into the shell.');
  return shell;
}
