// The configuration records of the essay service: 1 the essay form, 8 the withdrawal rule, 9 the plans of the AI
// membership, 10 the reviewers.
import { text } from '@/api/read';
import { calls, refuse, type Call } from '../../call';
import { kind, type Stored } from '../../records';
import { sampleEssayConfigs } from '../../samples/essays/essayConfigs';

export interface EssayConfig extends Stored {
  content: unknown[];
}

export const essayConfigs = kind<EssayConfig>('correctConfig', sampleEssayConfigs);

const REVIEWERS = 10;

export const reviewersOf = (call: Call): string[] =>
  call.records(essayConfigs).get(REVIEWERS)?.content.map(text) ?? [];

export default calls({
  'GET /api/essay/correctConfig/getById/:id': (call) => {
    if (call.number('id') === REVIEWERS) call.staff();
    return call.records(essayConfigs).get(call.number('id')) ?? refuse('配置不存在', 404);
  },
});
