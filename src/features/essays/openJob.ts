import { push } from '@/shell';
import { pageUrl } from '@/utils/pageUrl';
import type { JobType } from './job';

const detailPages = {
  fine: '/pages/essayCorrect/jobDetail/jobDetail',
  simple: '/pages/essayCorrect/jobSimpleDetail/jobSimpleDetail',
} as const;

/** Opens a job's detail page for its student, for its teacher, or for reading only. */
export const openJob = (type: JobType, id: number, role: 'stu' | 'tch' | 'example' | 'chatlook') =>
  push(pageUrl(detailPages[type], { id, role }));
