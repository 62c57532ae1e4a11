// A contract as the app, the contract viewer and the service know it.
import { listOf, number, shape, text, withRest } from '@/api/read';
import { formatNumber, inChina } from '@/utils/dateUtils';

/** A place in the document that has to be filled. Members that are not listed here are passed on unchanged. */
export const readContractField = withRest(
  shape({
    id: (id): number | string => (typeof id === 'number' ? id : text(id)),
    /** Pages are counted from 1. A page number that is sent as text matches no page. */
    page: (page) => (typeof page === 'number' ? page : 0),
    /** The box is given in fractions of the page's size, measured from the page's top left corner. */
    x: number,
    y: number,
    width: number,
    height: number,
    /** "signature" is signed by hand, "date" is the day of signing, and "signatureAuto" is the name of party A. */
    type: text,
    /** A PNG data URL for a signature, and the text for the other types. It is empty until the field is filled. */
    value: text,
  }),
);
export type ContractField = ReturnType<typeof readContractField>;

export const contractStatus = { void: -1, expired: 0, waiting: 1, signed: 2 };

export const readContractRecord = shape({
  id: number,
  contractName: text,
  createTime: text,
  /** One of the values of `contractStatus`. */
  isStatus: number,
  /** The address of the unsigned PDF. */
  contractBeforeUrl: text,
  /** The address of the signed PDF. It is empty until the service has made that file. */
  contractAfterUrl: text,
  /** The name of party A, which is the company. The student is party B. */
  name: text,
  fields: listOf(readContractField),
});
export type ContractRecord = ReturnType<typeof readContractRecord>;

/** The response code with which the service refuses a finish that no passed SMS check allows. */
export const CODE_CHECK_NEEDED = 428;
/** The response code with which the service refuses to finish a contract that is void or has expired. */
export const CONTRACT_CLOSED = 410;

export const isSignatureField = ({ type }: ContractField): boolean => type === 'signature';

export const pngDataPrefix = 'data:image/png;base64,';

/** The day as a contract shows it: 2026年03月09日. */
function dateText(date: Date): string {
  const { year, month, day } = inChina(date);
  return `${year}年${formatNumber(month)}月${formatNumber(day)}日`;
}

/** Writes the date and the name of party A into the fields that are meant for them and still empty. */
export function withAutomaticValues(fields: ContractField[], partyA: string, now: Date): ContractField[] {
  return fields.map((field) => {
    if (field.value) return field;
    if (field.type === 'date') return { ...field, value: dateText(now) };
    return field.type === 'signatureAuto' ? { ...field, value: partyA } : field;
  });
}
