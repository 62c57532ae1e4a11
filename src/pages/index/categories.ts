// The exam categories of the home tab, and the tabs that go with them.
import { isSignedIn, readUser } from '@/api/user';

export const subjectList = ['MPACC', 'MEM', 'MBA-MPA', '财会证书'] as const;
export type Category = (typeof subjectList)[number];
export type Tab = '推荐' | '管英' | '复试' | '财会证书';

const byExam = new Map<string, Category>([
  ['MEM', 'MEM'],
  ['MBA', 'MBA-MPA'],
  ['MPA', 'MBA-MPA'],
  ['初级会计', '财会证书'],
  ['中级会计', '财会证书'],
  ['税务师', '财会证书'],
]);

/** The category of the exam that the student prepares for. */
export const getlargeCategory = (): Category =>
  (isSignedIn() && byExam.get(readUser().enterInfo?.specialty ?? '')) || 'MPACC';

export const tabsOf = (category: Category): Tab[] =>
  category === '财会证书' ? ['推荐', '财会证书', '管英', '复试'] : ['推荐', '管英', '复试', '财会证书'];

/** A tab may belong to another category than the one that is shown. */
export function categoryOfTab(tab: Tab, shown: Category): Category {
  if (tab === '财会证书') return tab;
  return shown === '财会证书' ? 'MPACC' : shown;
}
