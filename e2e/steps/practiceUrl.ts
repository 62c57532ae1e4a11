import { pageUrl } from '../../src/utils/pageUrl';

/** The address of a practice with this many questions from the sample chapter on sequences. */
export const practiceUrl = (pageSize: number): string =>
  pageUrl('/pages/practice/answerQue/answerQue', {
    queinfo: {
      courseType: '管理类联考',
      subject: '数学',
      chapter: '数列',
      section: '',
      queTypeId: 41,
      pageSize,
    },
  });
