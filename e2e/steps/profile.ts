import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';

/** Creates a folder for a browser's data that outlives a killed browser. It is removed when the test ends. */
export async function newProfile(): Promise<string> {
  const profile = await mkdtemp(join(tmpdir(), 'quorvi-profile-'));
  onTestFinished(() => rm(profile, { recursive: true }));
  return profile;
}
