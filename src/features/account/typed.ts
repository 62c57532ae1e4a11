// What students type into the fields, as the service takes it.

/** A phone number or code without what keyboards and copied texts bring along. */
export function cleanNumber(typed: string): string {
  return typed
    .replace(/[０-９]/g, (digit) => String.fromCharCode(digit.charCodeAt(0) - 0xfee0))
    .replace(/[\s\u200b-\u200d\ufeff-]/g, '');
}

export const isPhone = (text: string): boolean => /^1\d{10}$/.test(text);
