import type { Ref } from 'vue';

/**
 * Returns the `change` listener of a checkbox input that always shows its model. The browser ticks the box by itself,
 * which would be wrong while the parent waits for the service or after it has refused the change.
 */
export function useChecked(model: Ref<boolean>) {
  return ({ target }: Event): void => {
    if (!(target instanceof HTMLInputElement)) return;
    model.value = target.checked;
    target.checked = model.value;
  };
}
