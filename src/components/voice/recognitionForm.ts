// The requests to the recognition service and their signatures. The local service checks requests with the same table.
import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

/** `carrier` is the field that holds the file, as Base64. */
export const recognitionForms = {
  speech: {
    path: '/asrapi',
    carrier: 'q',
    fields: { langType: 'zh-CHS', channel: '1', type: '1', format: 'mp3', rate: '16000' },
  },
  handwriting: {
    path: '/ocr_hand_writing',
    carrier: 'img',
    fields: { detectType: '10012', langType: 'en', imageType: '1' },
  },
  formula: { path: '/ocr_formula', carrier: 'img', fields: { detectType: '10011', imageType: '1' } },
};

export type RecognitionKind = keyof typeof recognitionForms;

interface RecognitionAccount {
  key: string;
  secret: string;
}

const shortened = (input: string) =>
  input.length <= 20 ? input : `${input.slice(0, 10)}${input.length}${input.slice(-10)}`;

export function signedForm(
  kind: RecognitionKind,
  base64: string,
  { key, secret }: RecognitionAccount,
  { salt, curtime } = { salt: String(Date.now()), curtime: String(Math.round(Date.now() / 1000)) },
): Record<string, string> {
  const { carrier, fields } = recognitionForms[kind];
  const sign = bytesToHex(sha256(utf8ToBytes(key + shortened(base64) + salt + curtime + secret)));
  return { [carrier]: base64, ...fields, appKey: key, salt, curtime, sign, signType: 'v3', docType: 'json' };
}
