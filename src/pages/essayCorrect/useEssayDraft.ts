// The form of the essay tab with its photos. Both stay on the phone until the essay has been handed in.
import { uploadImage } from '@/api/upload';
import { currentOwner } from '@/api/user';
import { useKeptForm } from '@/components/form/useKeptForm';
import { forgetPhotos, Photos } from '@/components/photos/photos';
import { toast } from '@/platform/dialogs';
import { onUnload } from '@/shell';
import { computed } from 'vue';
import { readForm } from './essayForm';

export const MOST_PHOTOS = 4;

export function useEssayDraft() {
  const form = useKeptForm(['handIn'], readForm);
  const { fields } = form;

  const photos = new Photos(() => fields.photos, {
    atOnce: MOST_PHOTOS,
    most: MOST_PHOTOS,
    running: 0,
    keep: true,
    upload: (path, signal) => uploadImage(path, currentOwner(), signal),
    mayChange: () => true,
    changed: () => undefined,
    toast,
  });
  onUnload(() => photos.end());

  /** Empties what belongs to one essay. The choices stay for the next one. An essay that was typed on stays too. */
  function clear(): void {
    if (form.hasEdits) return;
    const { essay, remark, photos: sent, ...choices } = fields;
    form.clear();
    Object.assign(fields, choices, choices.mode === 'simple' && { otherFollowTch: '' });
    forgetPhotos(sent);
  }

  return {
    form,
    photos,
    isBegun: computed(() => !!(fields.essay || fields.remark) || fields.photos.length > 0),
    clear,
  };
}

export type EssayDraft = ReturnType<typeof useEssayDraft>;
