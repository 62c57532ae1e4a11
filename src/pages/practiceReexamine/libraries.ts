// The error book and the collection of the interview round and the certificates, with their filters and sort orders.
import type { ReexamineCategory } from '@/questions/bank/reexamineSubjects';
import type { ReexamineType } from '@/questions/reexamine/question';

/** Each sort order is sent to the service as its index in `rankList`. */
export const libraries = {
  error: {
    title: '错题本',
    route: '/pages/practiceReexamine/errorQueList/errorQueList' as const,
    base: '/api/exam/userFuShiPracticeError',
    write: 'answerAddBatch',
    rankList: ['做错时间降序', '做错时间升序', '做错次数多', '做错次数少', '知识点顺序'],
  },
  collect: {
    title: '收藏题目',
    route: '/pages/practiceReexamine/collectQueList/collectQueList' as const,
    base: '/api/exam/userFuShiPracticeCollect',
    write: 'updateCollectQue',
    rankList: ['收藏时间降序', '收藏时间升序', '知识点顺序'],
  },
};

export type LibraryKind = keyof typeof libraries;

const everywhere = ['单选题', '多选题', '判断题'] as const;

export const questionTypes: Record<ReexamineCategory, ReexamineType[]> = {
  考研复试: [...everywhere, '名词解释题', '论述题', '计算分析题'],
  初级会计: [...everywhere, '不定项选择题'],
  中级会计: [...everywhere, '简答题', '计算分析题', '综合题'],
  税务师: [...everywhere, '简答题', '计算分析题', '综合题', '不定项选择题'],
};
