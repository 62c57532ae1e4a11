// The messages between the signing page and the contract viewer, which runs in that page's web view.
import { list, listOf, record, text } from '@/api/read';
import { readContractField, type ContractField } from './contract';

export type ToViewer =
  | { type: 'initFields'; fields: ContractField[]; partyA: string; phonenumber: string }
  | { type: 'updateField'; fieldId: string; value: string }
  | { type: 'sendCodeStatus'; status: 'OK' | 'NO' }
  | { type: 'veryCodeStatus'; status: boolean }
  /** The service wants another SMS check before it accepts the finish. */
  | { type: 'askCode' };

export type FromViewer =
  /** The viewer's script is running. A web view reports "load" for the browser's error page too. */
  | { type: 'ready' }
  | { type: 'sign'; fieldId: string }
  | { type: 'finish'; fields: ContractField[] }
  | { type: 'sendCode' }
  | { type: 'veryCode'; code: string }
  | { type: 'alert'; message: string };

const readFields = listOf(readContractField);

/** Returns undefined for a message of an unknown type. */
export function readToViewer(data: unknown): ToViewer | undefined {
  const { type, ...sent } = record(data);
  switch (type) {
    case 'initFields':
      return {
        type,
        fields: readFields(sent.fields),
        partyA: text(sent.partyA),
        phonenumber: text(sent.phonenumber),
      };
    case 'updateField':
      return { type, fieldId: text(sent.fieldId), value: text(sent.value) };
    case 'sendCodeStatus':
      return { type, status: sent.status === 'OK' ? 'OK' : 'NO' };
    case 'veryCodeStatus':
      return { type, status: sent.status === true };
    case 'askCode':
      return { type };
    default:
      return undefined;
  }
}

/** Of a list of messages, only the first is read. Returns undefined for a message of an unknown type. */
export function readFromViewer(data: unknown): FromViewer | undefined {
  const { type, ...sent } = record(list(data)[0] ?? data);
  switch (type) {
    case 'ready':
    case 'sendCode':
      return { type };
    case 'sign':
      return { type, fieldId: text(sent.fieldId) };
    case 'finish':
      return { type, fields: readFields(sent.fields) };
    case 'veryCode':
      return { type, code: text(sent.code) };
    case 'alert':
      return { type, message: text(sent.message) };
    default:
      return undefined;
  }
}
