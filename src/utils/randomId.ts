/** An id of 128 random bits, in hex. Unlike `crypto.randomUUID`, it also works on a page served over plain HTTP. */
export const randomId = (): string =>
  crypto
    .getRandomValues(new Uint32Array(4))
    .reduce((id, part) => id + part.toString(16).padStart(8, '0'), '');
