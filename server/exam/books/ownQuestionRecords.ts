// The questions that students have photographed. Their entries in the error book name them by id, and read the rest here.
import type { UserPhotoQuestion } from '@/questions/books/ownQuestion';
import { kind } from '../../records';
import { sampleOwnQuestions } from '../../samples/ownQuestions';

export interface OwnQuestion extends UserPhotoQuestion {
  /** As `recordOpenid`, under the name by which the service knows owners. */
  userOpenid: string;
}

export const ownQuestions = kind<OwnQuestion>('ownQuestion', sampleOwnQuestions, ['userOpenid']);
