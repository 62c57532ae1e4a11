// An own question is also a row of the error book, which may lie several pages below the one that saves it.
import { callMember, pages } from '@/shell';

/** Makes every open error book load its rows again. */
export function tellErrorBooks(): void {
  const books = pages().filter(({ route }) => route === 'pages/userErrorQueList/userErrorQueList');
  for (const book of books) void callMember(book, 'updateQuePage');
}
