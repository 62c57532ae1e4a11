// Cleans and validates the phone numbers and codes that students type.

/** Converts full-width digits, and removes spaces, hyphens, invisible characters and China's country code. */
export function cleanNumber(typed: string): string {
  return typed
    .replace(/[０-９＋]/g, (digit) => String.fromCharCode(digit.charCodeAt(0) - 0xfee0))
    .replace(/[\s\u200b-\u200f\u202a-\u202e\ufeff-]/g, '')
    .replace(/^(\+|00)?86(?=1\d{10}$)/, '');
}

/** For new passwords. Older ones may be shorter. */
export const shortestPassword = 6;

export const isPhone = (text: string): boolean => /^1\d{10}$/.test(text);
