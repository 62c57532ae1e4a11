// Runs before every test file. It sets up the environment, and fails a test that logs an error.
import { configure } from '@testing-library/dom';
import { cleanup } from '@testing-library/vue';
import { format } from 'node:util';
import { beforeEach, onTestFinished, vi } from 'vitest';
import { clearDialogs } from '@/platform/dialogs';
import './disk';
import './samples';
import { failedLookUp } from './screenText';
import './waiting';
import { endTimers } from './window';

configure({ getElementError: failedLookUp });

// The shell logs a handler that failed and keeps the page; Vue only warns. A test fails on both, unless it expects
// them and says so: vi.spyOn(console, 'error').mockImplementation(() => {}).
beforeEach(() => {
  const { error, warn } = console;
  const unexpected: string[] = [];
  console.error = (...said: unknown[]) => {
    unexpected.push(format(...said));
    error(...said);
  };
  console.warn = (...said: unknown[]) => {
    if (String(said[0]).startsWith('[Vue warn]')) unexpected.push(format(...said));
    warn(...said);
  };
  // Registered first, so it runs last: what goes wrong while a page ends counts as well.
  onTestFinished(() => {
    Object.assign(console, { error, warn });
    if (unexpected[0]) throw new Error(`The console reported: ${unexpected[0]}`);
  });
});

// The next test, of whichever file, begins with an empty document, no open dialog or toast, and no pending timers.
beforeEach(() =>
  onTestFinished(() => {
    cleanup();
    clearDialogs();
    document.body.replaceChildren();
    vi.useRealTimers();
    endTimers();
  }),
);
