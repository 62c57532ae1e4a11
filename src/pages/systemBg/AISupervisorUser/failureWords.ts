// The toasts of the member page for requests that have failed.
import { failureText, Refusal } from '@/api/refusal';

/** The toast for a failed write: the service's words, `refused` when it gave none, or "操作失败" when nothing was sent. */
export const refusedAs = (refused: string) => (failure: unknown) =>
  failure instanceof Refusal ? failureText(failure, refused) : '操作失败';

/** The toast for a failed read. */
export const unreadAs = (refused: string) => (failure: unknown) =>
  failure instanceof Refusal ? refused : '网络异常';
