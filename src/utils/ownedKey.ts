/** The storage key of a student's unfinished work. Drafts are found by it, so it must stay the same byte for byte. */
export const ownedKey = <Kind extends string>(
  kind: Kind,
  owner: string,
  place: unknown[],
): `qrv:${Kind}:${string}` => `qrv:${kind}:${encodeURIComponent(JSON.stringify([owner, ...place]))}`;
