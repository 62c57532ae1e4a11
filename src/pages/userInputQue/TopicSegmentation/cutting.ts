// Converts the recognised questions into frames on the screen, and the selected frames into questions for the editing
// page.
import { centre, distance, inPicture, type Point } from '@/components/cropper/frames';
import { cut, type Frame, type Size } from '@/platform/capture/pictures';

export interface Photo {
  path: string;
  picture: Size;
  shown: Size;
}

const growth = 2;
const exportScale = 2.5;

export function frameOf({ x, y, w, h }: Frame, { picture, shown }: Photo): Frame {
  const scaled = (length: number) => Math.ceil((length * shown.width) / picture.width);
  return { x: scaled(x), y: scaled(y), w: scaled(w) + growth, h: scaled(h) + growth };
}

/** Returns the index of the first frame whose centre is within this radius, or -1. */
export const markAt = (frames: Frame[], at: Point, radius: number): number =>
  frames.findIndex((frame) => distance(centre(frame), at) <= radius);

export const cropOf = (frame: Frame, { path, picture, shown }: Photo): Promise<string> =>
  cut(path, inPicture(frame, shown, picture), {
    width: Math.round(frame.w * exportScale),
    height: Math.round(frame.h * exportScale),
  });

export const cutQuestion = (question: string, imgUrl: string) => ({
  queType: '',
  subject: '',
  chapter: '',
  question,
  rightAnswer: 'A',
  selectA: '',
  selectB: '',
  selectC: '',
  selectD: '',
  selectE: '',
  existQue: true,
  annex: { imgUrl, questionImg: '', analysisImg: [] },
});
