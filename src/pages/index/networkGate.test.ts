/*
 * Checks the timing and the results of the network gate on its own, without page or app. A helper
 * runs one check on a simulated clock and records when each probe started and when the check
 * ended.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useNetworkGate, type Network } from './networkGate';

// Starting the clock at 0 makes Date.now() read directly as ms since the start.
beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

/** Runs one check to its end; the times are ms since its start. */
async function check(network: Partial<Network>) {
  const tries: number[] = [];
  const probe = () => {
    tries.push(Date.now());
    return network.probe?.() ?? Promise.resolve();
  };
  // The order counts: a case may replace the type, but the recording probe comes last and wraps
  // the one of the case.
  const { gate, verifyNetwork } = useNetworkGate({ type: () => Promise.resolve('wifi'), ...network, probe });
  const ended = verifyNetwork().then(() => Date.now());
  await vi.runAllTimersAsync();
  // The gate is handed out as its value after this check, not as the ref, so later checks do not
  // change it.
  return { tries, ended: await ended, gate: gate.value, verifyNetwork };
}

const after = (ms: number, fails: boolean) => () =>
  new Promise((resolve, reject) => setTimeout(() => (fails ? reject(new Error('lost')) : resolve('')), ms));

// Probes that take 8 s to fail show the budget: the first ends at 8000, the second starts at 9000
// and ends at 17000, and 17000 + 1500 exceeds 18000.
it.each<[string, Partial<Network>, { tries: number[]; ended: number; problem?: string }]>([
  ['opens after 400 ms, however fast the answer', { probe: after(100, false) }, { tries: [0], ended: 400 }],
  ['opens with a slow answer', { probe: after(5000, false) }, { tries: [0], ended: 5000 }],
  [
    'asks also when the phone cannot tell its network',
    { type: () => Promise.reject(new Error('')) },
    { tries: [0], ended: 400 },
  ],
  [
    'asks nothing without a network',
    { type: () => Promise.resolve('none') },
    { tries: [], ended: 400, problem: 'offline' },
  ],
  [
    'gives up after eight tries in 16 s',
    { probe: after(0, true) },
    { tries: [0, 1000, 2500, 4500, 7000, 10000, 13000, 16000], ended: 16000, problem: 'unreachable' },
  ],
  [
    'gives up after two tries that ran out of time',
    { probe: after(8000, true) },
    { tries: [0, 9000], ended: 17000, problem: 'unreachable' },
  ],
])('%s', async (_, network, { tries, ended, problem }) => {
  const checked = await check(network);
  expect(checked).toMatchObject({ tries, ended, gate: { phase: problem ? 'failed' : 'passed' } });
  expect(checked.gate.problem).toBe(problem);
});

it('checks once at a time, again after a failure, and never after the pass', async () => {
  let type: 'none' | 'wifi' = 'none';
  const { gate, verifyNetwork } = await check({ type: () => Promise.resolve(type) });
  expect(gate.phase).toBe('failed');
  type = 'wifi';
  const again = verifyNetwork();
  // No timer runs here, so this resolves only because a call during a check returns at once.
  expect(await verifyNetwork()).toBeUndefined();
  await vi.runAllTimersAsync();
  expect(await again).toBe('passed');
  expect(await verifyNetwork()).toBeUndefined();
});
