// Measures, shrinks, cuts and joins pictures. Every result is an upright JPEG without an EXIF orientation, so the
// screen and the service agree about its width and height.
import { sum } from '@/utils/lists';
import { PlatformFailure } from '../failure';
import { addFile, readFile } from '../files';

export interface Size {
  width: number;
  height: number;
}

export interface Frame {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The longer side of a photo in px. Handwriting stays legible, and a photo of 8 MB shrinks to 400 kB. */
const longestSide = 2000;

/** JPEG qualities. Photos get the lower one, because the student waits while they are uploaded. */
const photoQuality = 0.7;
const usualQuality = 0.85;

/** A larger canvas stays empty on some phones. */
const mostPixels = 16_000_000;
const longestCanvasSide = 16_384;

/** By how much a picture must shrink to fit on one canvas. */
const canvasScale = ({ width, height }: Size): number =>
  Math.min(1, longestCanvasSide / Math.max(width, height), Math.sqrt(mostPixels / (width * height)));

/**
 * Shrinks a size in proportion until its longer side fits into `longest`. A long screenshot would be illegible then, so
 * its shorter side may stay longer: 1080 px, the width of a phone's screen, where `longest` is 2000 px.
 */
export function shrunkSize({ width, height }: Size, longest: number): Size {
  const fit = Math.max(longest / Math.max(width, height), (0.54 * longest) / Math.min(width, height));
  const scale = Math.min(1, fit, canvasScale({ width, height }));
  return { width: Math.max(1, Math.floor(width * scale)), height: Math.max(1, Math.floor(height * scale)) };
}

/** Creates a JPEG from what `paint` draws on a white canvas. */
async function drawn(
  size: Size,
  paint: (surface: CanvasRenderingContext2D) => unknown,
  { name = 'picture.jpg', quality = usualQuality } = {},
): Promise<File> {
  const canvas = Object.assign(document.createElement('canvas'), size);
  try {
    const surface = canvas.getContext('2d');
    if (!surface) throw new PlatformFailure('canvasToTempFilePath:fail no canvas');
    surface.fillStyle = '#fff';
    surface.fillRect(0, 0, size.width, size.height);
    surface.imageSmoothingQuality = 'medium';
    await paint(surface);
    const picture = await new Promise<Blob | null>((resolve) =>
      canvas.toBlob(resolve, 'image/jpeg', quality),
    );
    if (!picture) throw new PlatformFailure('canvasToTempFilePath:fail');
    return new File([picture], name, { type: picture.type });
  } finally {
    // An iPhone frees the memory of a canvas late and refuses new ones until then, so the canvas is emptied at once.
    canvas.width = canvas.height = 0;
  }
}

/** Decodes a picture for `use` and frees its memory afterwards, because a photo of 12 megapixels takes up 48 MB. */
async function unpacked<Result>(file: Blob, use: (picture: ImageBitmap) => Result): Promise<Awaited<Result>> {
  const picture = await createImageBitmap(file).catch(() => {
    throw new PlatformFailure('getImageInfo:fail');
  });
  try {
    return await use(picture);
  } finally {
    picture.close();
  }
}

export const pictureSize = async (path: string): Promise<Size> =>
  unpacked(await readFile(path), ({ width, height }) => ({ width, height }));

/** Copies a camera's frame or a picture in a size that is quick to upload. */
export function asPhoto(source: CanvasImageSource, size: Size, name?: string): Promise<File> {
  const { width, height } = shrunkSize(size, longestSide);
  return drawn({ width, height }, (surface) => surface.drawImage(source, 0, 0, width, height), {
    name,
    quality: photoQuality,
  });
}

/** A small photo is drawn again too, which removes its EXIF orientation. */
export const shrunk = (file: File): Promise<File> =>
  unpacked(file, (picture) => asPhoto(picture, picture, file.name.replace(/\.\w+$|$/, '.jpg')));

/** Cuts out the part of a picture inside `frame`, given in the picture's own pixels, and scales it to `size`. */
export async function cut(path: string, frame: Frame, size: Size): Promise<string> {
  const part = await unpacked(await readFile(path), (picture) =>
    drawn(size, (surface) => {
      // The whole picture is drawn, shifted and scaled. Some browsers draw nothing if asked for a part that reaches
      // over the picture's edge.
      surface.scale(size.width / frame.w, size.height / frame.h);
      surface.drawImage(picture, -frame.x, -frame.y);
    }),
  );
  return addFile(part);
}

/** Calculates the pictures' heights at one common width, which is reduced until one canvas can hold them all. */
export function tiles(sizes: Size[], wanted: number): { width: number; heights: number[] } {
  const heights = sizes.map(({ width, height }) => Math.max(1, Math.round((wanted / width) * height)));
  const scale = canvasScale({ width: wanted, height: sum(heights) });
  return { width: Math.floor(wanted * scale), heights: heights.map((tile) => Math.floor(tile * scale)) };
}

/** Joins the pictures into one, each below the one before, without gaps. */
export async function stack(paths: string[], wantedWidth: number): Promise<string> {
  const { width, heights } = tiles(await Promise.all(paths.map(pictureSize)), wantedWidth);
  const whole = await drawn({ width, height: sum(heights) }, async (surface) => {
    for (const [place, path] of paths.entries()) {
      const [top, height = 0] = [sum(heights.slice(0, place)), heights[place]];
      await unpacked(await readFile(path), (picture) => surface.drawImage(picture, 0, top, width, height));
    }
  });
  return addFile(whole);
}
