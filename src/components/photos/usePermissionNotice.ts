import { onScopeDispose, ref } from 'vue';

/** Draw a `PermissionNotice` while `showsNotice` is true, which it is for three seconds after `showNotice`. */
export function usePermissionNotice() {
  const showsNotice = ref(false);
  let timer: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(() => clearTimeout(timer));

  function showNotice(): void {
    showsNotice.value = true;
    clearTimeout(timer);
    timer = setTimeout(() => (showsNotice.value = false), 3000);
  }

  return { showsNotice, showNotice };
}
