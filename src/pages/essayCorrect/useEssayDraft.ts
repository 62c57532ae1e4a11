// The form of the essay tab with its photos. Both are kept on the phone for their account until they are handed in.
import { onOwnerChange } from '@/api/loaded';
import { listOf, maybe, number, shape, text } from '@/api/read';
import { uploadImage } from '@/api/upload';
import { currentOwner } from '@/api/user';
import { forgetPhotos, Photos, storedPhoto, type Photo } from '@/components/photos/photos';
import { toast } from '@/platform/dialogs';
import { storage } from '@/platform/storage';
import { onUnload } from '@/shell';
import { ownedKey } from '@/utils/ownedKey';
import { computed, reactive, ref, watch } from 'vue';
import { readForm } from './essayForm';

export const MOST_PHOTOS = 4;

const readDraft = shape({
  form: readForm,
  pictures: listOf(text),
  /** The hand-in that was sent but not answered: its content as JSON text, and its time. */
  unanswered: maybe(shape({ content: text, at: number })),
});

export function useEssayDraft() {
  let owner = currentOwner();
  const key = () => ownedKey('essay', owner, ['form']);

  const form = ref(readForm({}));
  const unanswered = ref<ReturnType<typeof readDraft>['unanswered']>();
  const photoList = reactive<Photo[]>([]);
  const pictures = computed(() => [...new Set(photoList.map(({ url }) => url).filter(Boolean))]);
  const isBegun = computed(() => !!(form.value.essay || form.value.remark) || photoList.length > 0);

  const photos = new Photos(photoList, {
    atOnce: MOST_PHOTOS,
    most: MOST_PHOTOS,
    running: 0,
    keep: false,
    upload: (path, signal) => uploadImage(path, owner, signal),
    mayChange: () => true,
    changed: () => undefined,
    toast,
  });
  onUnload(() => photos.end());

  function restore(): void {
    const draft = readDraft(storage.get(key()));
    form.value = draft.form;
    unanswered.value = draft.unanswered;
    for (const photo of [...photoList]) photos.remove(photo);
    photoList.push(...draft.pictures.map(storedPhoto));
  }

  function keep(): void {
    if (!owner) return;
    if (!isBegun.value) return storage.remove(key());
    storage.set(key(), { form: form.value, pictures: pictures.value, unanswered: unanswered.value });
  }

  restore();
  watch([form, pictures, unanswered], keep, { deep: true });

  onOwnerChange(() => {
    const guestsForm = !owner && isBegun.value ? form.value : undefined;
    owner = currentOwner();
    restore();
    // A guest who has begun to type signs in in order to go on.
    if (guestsForm && !isBegun.value) form.value = guestsForm;
  });

  /** Empties what belongs to one essay. The choices stay for the next one. */
  function clear(): void {
    const { mode, otherFollowTch } = form.value;
    form.value = {
      ...form.value,
      essay: '',
      remark: '',
      otherFollowTch: mode === 'simple' ? '' : otherFollowTch,
    };
    forgetPhotos(photoList.splice(0));
  }

  return { form, photos, photoList, pictures, unanswered, isBegun, clear };
}

export type EssayDraft = ReturnType<typeof useEssayDraft>;
