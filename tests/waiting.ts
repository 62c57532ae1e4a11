// One time limit for everything that a test waits for. The libraries' default of one second is too short on a busy computer.
import { configure } from '@testing-library/dom';
import { vi } from 'vitest';

const timeout = 30_000;

configure({ asyncUtilTimeout: timeout });

// Vitest has a setting for `expect.poll` (see vitest.config.ts), but none for `vi.waitFor`.
const { waitFor } = vi;
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === 'number' ? options : { timeout, ...options });
