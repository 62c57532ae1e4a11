// Downloads the editor apart from its page. It is by far the larger file, and the teacher can read the job meanwhile.
import { useLoaded } from '@/api/loaded';
import { onLoad } from '@/shell';

async function fetchEditor() {
  try {
    return (await import('./parts/UmRichEditor.vue')).default;
  } catch (cause) {
    // The browser's own message is English and quotes the file's address.
    throw new Error('编辑器加载失败，请重试', { cause });
  }
}

export function useEditorCode() {
  const code = useLoaded(fetchEditor);
  onLoad(() => code.load());
  return code;
}

export type EditorCode = ReturnType<typeof useEditorCode>;
