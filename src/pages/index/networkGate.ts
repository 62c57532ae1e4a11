// The gate of the home tab: it opens once the back end has answered.
import type { NetworkType } from '@/platform/device';
import { onScopeDispose, readonly, shallowRef } from 'vue';
import { pause } from '@/utils/pause';

/** No network at all, or one that does not lead to the back end. */
export type NetworkProblem = 'offline' | 'unreachable';

/** A check that follows a failed one knows what the student has been told. */
type Gate =
  | { phase: 'closed' | 'passed'; problem?: undefined }
  | { phase: 'checking'; problem: NetworkProblem | undefined }
  | { phase: 'failed'; problem: NetworkProblem };

export interface Network {
  type: () => Promise<NetworkType>;
  /** Resolves when the back end has answered. */
  probe: () => Promise<unknown>;
  /** For how many ms it is tried. */
  budget?: number;
}

/** Nothing that a check shows is there for less than this, or it would only flicker. */
const SHORTEST_CHECK = 400;
const pauses = [1000, 1500, 2000, 2500];
const LATER_PAUSE = 3000;

/** Tries until one probe succeeds; rejects with the last failure when the next one would come too late. */
async function pingUntilReady(probe: Network['probe'], budget = 18_000): Promise<void> {
  const start = Date.now();
  for (let failures = 0; ; failures += 1) {
    try {
      await probe();
      return;
    } catch (error) {
      const elapsed = Date.now() - start;
      const delay = pauses[failures] ?? LATER_PAUSE;
      console.info(`网络探针失败，已用时 ${elapsed}ms`);
      if (elapsed + delay >= budget) throw error;
      await pause(delay);
    }
  }
}

async function findProblem({ type, probe, budget }: Network): Promise<NetworkProblem | undefined> {
  const networkType = await type().catch(() => 'unknown');
  if (networkType === 'none') return 'offline';
  try {
    await pingUntilReady(probe, budget);
    return undefined;
  } catch (error) {
    console.info('网络校验失败', error);
    return 'unreachable';
  }
}

export function useNetworkGate({ probe, ...rest }: Network) {
  const gate = shallowRef<Gate>({ phase: 'closed' });
  let left = false;
  onScopeDispose(() => (left = true), true);
  /** Tries no more once the page is gone. */
  const network: Network = { ...rest, probe: async () => left || probe() };

  /** Gives how the check ended; undefined when there was none to make, or nobody waits for it any more. */
  async function verifyNetwork(): Promise<'passed' | 'failed' | undefined> {
    const { phase, problem } = gate.value;
    if (phase === 'checking' || phase === 'passed') return undefined;
    gate.value = { phase: 'checking', problem };
    const [found] = await Promise.all([findProblem(network), pause(SHORTEST_CHECK)]);
    if (left) return undefined;
    gate.value = found ? { phase: 'failed', problem: found } : { phase: 'passed' };
    return found ? 'failed' : 'passed';
  }

  return { gate: readonly(gate), verifyNetwork };
}
