// The marks that the supervisor's chat answers may carry, for the app and the service.

/** An answer that consists of this text is shown as a button to the customer service. */
export const CUSTOMER_SERVICE = '@客服';

/** The tags at the end of an answer that recommend a practice on each of the exam points. */
export const pointTags = (subject: string, points: string[]): string =>
  `@examPoint:${points.join('、')} @subject:${subject}`;

const tagText = (answer: string, tag: string) =>
  new RegExp(`@${tag}:([^@]*)`).exec(answer)?.[1]?.trim() ?? '';

/** Splits an answer into its text and the values of its tags. */
export function getPointsList(answer: string) {
  const points = tagText(answer, 'examPoint').split('、');
  const [untagged = ''] = answer.split(/@\w+:/);
  return {
    content: untagged.replace(/[\r\n]+/g, '\n').trim(),
    subject: tagText(answer, 'subject'),
    pointsList: points.map((point) => point.trim()).filter(Boolean),
  };
}
