// The questions that students have photographed. Their entries in the error book name them by id, and read the rest here.
import type { UserPhotoQuestion } from '@/questions/books/ownQuestion';
import { counted, kind } from '../../records';
import { sampleOwnQuestions } from '../../samples/practice/ownQuestions';

export interface OwnQuestion extends UserPhotoQuestion {
  /** The same id as `recordOpenid`, in the field by which the service finds a record's owner. */
  userOpenid: string;
}

export const ownQuestions = counted(
  kind<OwnQuestion>('ownQuestion', sampleOwnQuestions, [
    ['userOpenid', 'subject', 'chapter', 'section', 'examPoints'],
  ]),
);
