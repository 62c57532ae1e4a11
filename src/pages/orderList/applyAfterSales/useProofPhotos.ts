// The photos of a refund request. They are kept on the phone with its description.
import { computed, ref } from 'vue';
import { uploadImage } from '@/api/upload';
import { isSignedInOrTold } from '@/components/actions/checkLogin';
import { isUploadPending, Photos, type Photo } from '@/components/photos/photos';
import { MOST_PROOF_PICS } from '@/features/orders/refund';
import { onUnload } from '@/shell';

const notUploaded = '部分图片上传失败，请点击图片上的“重试”，或删除图片';

/**
 * The caller owns the array and hands over a function, so the computed values follow the list even
 * when the caller replaces it.
 */
export function useProofPhotos(list: () => Photo[], mayChange: () => boolean) {
  const notPicked = ref('');
  const failed = computed(() => list().filter(({ status }) => status === 'error'));
  const isUploading = computed(() => list().some(isUploadPending));

  const photos = new Photos(list, {
    atOnce: MOST_PROOF_PICS,
    most: MOST_PROOF_PICS,
    running: 0,
    keep: true,
    upload: (path, signal) => uploadImage(path, undefined, signal),
    mayChange,
    changed: () => {},
    // The page shows its own words below the row, in place of a toast.
    toast() {
      // With a failed photo in the list, `error` already shows the upload text, so the picking
      // text is set only when no photo has failed.
      notPicked.value = failed.value.length > 0 ? '' : '无法选择图片，请检查相册或相机权限后重试';
    },
  });
  onUnload(() => photos.end());

  // `find` gives the first photo with an address, so of the addresses a, b, a only the third photo
  // is a repeat. Photos without an address are exempt, or two that still wait would count as the
  // same.
  const isRepeat = (photo: Photo) =>
    photo.url !== '' && list().find(({ url }) => url === photo.url) !== photo;

  async function add(): Promise<void> {
    if (isUploading.value || !isSignedInOrTold('请先登录')) return;
    notPicked.value = '';
    await photos.add();
    // `filter` collects the repeats in a new array first, so removing photos cannot disturb the
    // loop.
    for (const photo of list().filter(isRepeat)) photos.remove(photo);
  }

  return {
    /** The addresses of the uploaded photos. */
    addresses: computed(() =>
      list()
        .map(({ url }) => url)
        .filter(Boolean),
    ),
    hasFailed: computed(() => failed.value.length > 0),
    error: computed(() => (failed.value.length > 0 ? notUploaded : notPicked.value)),
    isUploading,
    add,
    retry: (photo: Photo) => photos.retry(photo),
    remove: (photo: Photo) => photos.remove(photo),
  };
}
