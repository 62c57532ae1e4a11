// Adds a record that was written after another one whose response was lost. If the service has stored that one, only their
// author knows whether the new words correct it or are another record.
import { storedBefore, storedWords } from '@/api/refusal';
import { modal } from '@/platform/dialogs';

/** In characters. The question quotes that much of the stored record. */
const longestQuote = 20;

function isCorrection(words: string, price: string): Promise<boolean> {
  const letters = Array.from(words.trim().replaceAll(/\s+/g, ' '));
  const quote = letters.slice(0, longestQuote).join('') + (letters.length > longestQuote ? '…' : '');
  return modal({
    title: '提示',
    content: `上一条已提交成功。这次是修改上一条，还是另外新增一条？${price}${quote && `\n\n上一条：“${quote}”`}`,
    confirmText: '修改上一条',
    cancelText: '另外新增',
    mustAnswer: true,
  });
}

interface Author {
  /** Gives the next record an id of its own. */
  endAttempt: () => void;
  /** Whether the page was left, which closes the question. Nobody has answered it then. */
  hasLeft: () => boolean;
  /** A sentence that tells what another record costs. */
  price?: string;
}

/** `write` sends the words with the id of the present attempt. */
export async function addOrCorrect<Result>(
  write: (corrects: boolean) => Promise<Result>,
  { endAttempt, hasLeft, price = '' }: Author,
): Promise<Result> {
  try {
    return await write(false);
  } catch (failure) {
    if (storedBefore(failure) === undefined || hasLeft()) throw failure;
    const corrects = await isCorrection(storedWords(failure), price);
    if (hasLeft()) throw failure;
    if (!corrects) endAttempt();
    return write(corrects);
  }
}
