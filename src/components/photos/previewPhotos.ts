import { fileUrl } from '@/platform/files';
import { previewImage } from '@/platform/media';
import type { Photo } from './photos';

const addressOf = ({ url, path }: Photo) => url || fileUrl(path);

/** Shows a row of photos over the whole screen, from this one on. */
export const previewPhotos = (row: Photo[], first: Photo) =>
  previewImage({ urls: row.map(addressOf), current: addressOf(first) });
