// The document of a course contract: the places of its fields, and the PDF before and after signing. Its wording is in
// the template (server/prints/templates/contract.typ).
import { pngDataPrefix, type ContractField } from '@/features/contracts/contract';
import { refundTerms } from '@/features/orders/virtualItems';
import { withoutExtras } from '../../files/pictures';
import { print } from '../../prints/print';

/** What differs from one contract's document to the next. */
export interface Terms {
  courseName: string;
  studentName: string;
  /** The amount that was paid, in yuan. */
  amount: number;
  /** The number of weekly timetables that are attached. Each takes one page. */
  weeks: number;
  /** Whether the student also signs on the first page, to confirm that she has read the rules on refunds. */
  confirmsRules: boolean;
}

export const partyA = 'Quorvi考研';

export const titleOf = ({ courseName }: Terms) => `${courseName}课程服务协议`;

type Line = [page: number, y: number, type: string];

function linesOf({ weeks, confirmsRules }: Terms): Line[] {
  const last = weeks + 2;
  const confirmation: Line[] = [
    [1, 0.74, 'signature'],
    [1, 0.82, 'date'],
  ];
  return [
    ...(confirmsRules ? confirmation : []),
    [last, 0.24, 'signatureAuto'],
    [last, 0.33, 'signature'],
    [last, 0.42, 'date'],
  ];
}

/** The boxes have about the proportions of the signature pad. */
export const fieldsOf = (terms: Terms): ContractField[] =>
  linesOf(terms).map(([page, y, type], index) => ({
    id: index + 1,
    page,
    x: 0.25,
    y,
    width: 0.36,
    height: 0.09,
    type,
    value: '',
  }));

const isPicture = ({ value }: ContractField) => value.startsWith(pngDataPrefix);
const pictureName = ({ id }: ContractField) => `signature-${id}.png`;
const pictureIn = ({ value }: ContractField) =>
  withoutExtras(Buffer.from(value.slice(pngDataPrefix.length), 'base64'));

/** Makes the PDF. By default, the fields stay empty. */
export const printContract = (
  { terms, userOpenid }: { terms: Terms; userOpenid: string },
  fields = fieldsOf(terms),
): ReturnType<typeof print> =>
  print({
    askedBy: userOpenid,
    template: 'contract',
    data: {
      ...terms,
      title: titleOf(terms),
      amount: terms.amount.toFixed(2),
      partyA,
      refundTerms: refundTerms.course,
      fields: fields.map((field) =>
        isPicture(field) ? { ...field, value: '', picture: pictureName(field) } : field,
      ),
    },
    pictures: Object.fromEntries(
      fields.filter(isPicture).map((field) => [pictureName(field), pictureIn(field)]),
    ),
  });
