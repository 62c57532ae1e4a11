// The form of the essay tab with its photos. Both stay on the phone until the essay has been handed in.
import { list, record, text } from '@/api/read';
import { uploadImage } from '@/api/upload';
import { currentOwner } from '@/api/user';
import { useKeptForm } from '@/components/form/useKeptForm';
import { forgetPhotos, Photos, storedPhoto } from '@/components/photos/photos';
import { toast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { onUnload } from '@/shell';
import { ownedKey } from '@/utils/ownedKey';
import { computed } from 'vue';
import { readForm, type EssayForm } from './essayForm';

export const MOST_PHOTOS = 4;

/** Earlier versions of the app have kept the form elsewhere, and only the addresses of its photos. */
function takeEarlierDraft(): EssayForm | undefined {
  const key = ownedKey('essay', currentOwner(), ['form']);
  const { form, pictures } = record(storage.get(key));
  storage.remove(key);
  return form ? readForm({ ...record(form), photos: list(pictures).map(text).map(storedPhoto) }) : undefined;
}

export function useEssayDraft() {
  const form = useKeptForm(['handIn'], readForm);
  const { fields } = form;
  Object.assign(fields, takeEarlierDraft());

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

  /** Empties what belongs to one essay. The choices stay for the next one. */
  function clear(): void {
    const { essay, remark, photos: sent, ...choices } = fields;
    form.clear();
    Object.assign(fields, choices, choices.mode === 'simple' && { otherFollowTch: '' });
    forgetPhotos(sent);
  }

  return {
    form,
    photos,
    pictures: computed(() => [...new Set(fields.photos.map(({ url }) => url).filter(Boolean))]),
    isBegun: computed(() => !!(fields.essay || fields.remark) || fields.photos.length > 0),
    clear,
  };
}

export type EssayDraft = ReturnType<typeof useEssayDraft>;
