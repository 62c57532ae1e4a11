// Requests what opens a lesson: a video's token or a live room's code. The first lesson beyond the free ones ends a buyer's
// right to a refund, so the service refuses that request until she has agreed. Every way to a lesson goes through here.
import { record, text } from '@/api/read';
import { Refusal } from '@/api/refusal';
import { planUrl } from '@/api/roots';
import { service } from '@/api/service';
import { modal } from '@/platform/dialogs';
import { pages } from '@/shell';

export interface UseOptions {
  /** Shows the loading indicator when the response is slow. */
  indicator?: boolean;
  /** False for a request that no tap has caused. What needs an agreement then stays refused. */
  mayAsk?: boolean;
}

const plan = service(planUrl);

/** The open questions by the numbers of their orders. Downloads that begin shortly after each other share one. */
const questions = new Map<string, Promise<boolean>>();

function hasAgreed(orderSn: string, content: string): Promise<boolean> {
  const question =
    questions.get(orderSn) ?? modal({ title: '继续后不能退款', content, confirmText: '继续', costly: true });
  questions.set(orderSn, question);
  return question.finally(() => questions.delete(orderSn));
}

/** Resolves with undefined if the student declines, or has left the page on which she has tapped before she was asked. */
export async function requestUse(
  call: string,
  asked: object,
  { indicator = true, mayAsk = true }: UseOptions = {},
): Promise<{ data: unknown } | undefined> {
  const page = pages().at(-1);
  const send = (agreement?: object) =>
    plan.get(`/api/teach/courseVideo/${call}`, { ...asked, ...agreement }, { indicator });
  try {
    return { data: await send() };
  } catch (failure) {
    if (!(failure instanceof Refusal) || !mayAsk) throw failure;
    const endsRefundOf = text(record(failure.data).endsRefundOf);
    if (!endsRefundOf) throw failure;
    const isAgreed = pages().at(-1) === page && (await hasAgreed(endsRefundOf, failure.message));
    return isAgreed ? { data: await send({ endsRefundOf }) } : undefined;
  }
}
