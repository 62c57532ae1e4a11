// Own questions are also listed in the error book, which may be open several pages below the one that saves them.
import { callMember, pages } from '@/shell';

const errorBook: PageRoute = '/pages/userErrorQueList/userErrorQueList';

/** Reloads every open error book. */
export function tellErrorBooks(): void {
  const books = pages().filter(({ route }) => `/${route}` === errorBook);
  for (const book of books) void callMember(book, 'updateQuePage');
}
