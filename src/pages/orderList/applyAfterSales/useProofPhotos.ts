// The photos of a refund request. Once a batch has been uploaded, the row holds only photos that have an address.
import { computed, reactive, ref } from 'vue';
import { uploadImage } from '@/api/upload';
import { isSignedInOrTold } from '@/components/actions/checkLogin';
import { isUploadPending, Photos, type Photo } from '@/components/photos/photos';
import { MOST_PROOF_PICS } from '@/features/orders/refund';
import { onUnload } from '@/shell';

export function useProofPhotos(mayChange: () => boolean) {
  const list = reactive<Photo[]>([]);
  const error = ref('');
  const isUploading = computed(() => list.some(isUploadPending));

  const photos = new Photos(list, {
    atOnce: MOST_PROOF_PICS,
    most: MOST_PROOF_PICS,
    running: 0,
    keep: false,
    upload: (path, signal) => uploadImage(path, undefined, signal),
    mayChange,
    changed: () => {},
    // The page shows its own words below the row, in place of a toast.
    toast() {
      error.value = list.some(({ status }) => status === 'error')
        ? '部分图片上传失败，请点击添加图片重试'
        : '无法选择图片，请检查相册或相机权限后重试';
    },
  });

  onUnload(() => photos.end());

  const isRepeat = (photo: Photo) => list.find(({ url }) => url === photo.url) !== photo;

  async function add(): Promise<void> {
    if (isUploading.value || !isSignedInOrTold('请先登录')) return;
    error.value = '';
    await photos.add();
    const unusable = list.filter((photo) => !isUploadPending(photo) && (!photo.url || isRepeat(photo)));
    for (const photo of unusable) photos.remove(photo);
  }

  return {
    list,
    /** The addresses of the uploaded photos. */
    addresses: computed(() => list.map(({ url }) => url).filter(Boolean)),
    error: computed(() => error.value),
    isUploading,
    add,
    remove: (photo: Photo) => photos.remove(photo),
  };
}
