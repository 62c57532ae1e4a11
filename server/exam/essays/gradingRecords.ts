// The AI gradings that staff members have saved. Only the person who saved a record can read it.
import type { AiGradingRecord } from '@/features/essays/gradingRecord';
import { addOnce } from '../../attempts';
import { calls, refuse } from '../../call';
import { kind } from '../../records';
import { sampleGradings } from '../../samples/essays/gradings';
import { timeText } from '../../time';

export const gradings = kind<AiGradingRecord>('aiGrading', sampleGradings);

export default calls({
  'POST /api/essay/gpt/add': (call) => {
    call.staff('vtCorrect');
    if (!call.text('apprContext').trim()) refuse('请输入文章内容', 400);
    const texts = {
      apprContext: call.text('apprContext'),
      gptContext: call.text('gptContext'),
      tchContext: call.text('tchContext') || null,
    };
    // The title names the time of saving, which differs in a retry. So it is not one of the texts that are compared.
    const jobTitle = call.text('jobTitle');
    const { id } = addOnce(call, gradings, texts, () =>
      call
        .records(gradings)
        .add({ ...texts, jobTitle, userOpenid: call.owner(), createTime: timeText(call.now) }),
    );
    if (call.flag('corrects')) call.records(gradings).change(id, { jobTitle });
    return id;
  },

  'GET /api/essay/gpt/getById/:id': (call) => {
    call.staff('vtCorrect');
    return call.owned(gradings);
  },

  'GET /api/essay/gpt/pageByOpenid/:page/:size': (call) => {
    call.staff('vtCorrect');
    return call.page(call.records(gradings).where({ userOpenid: call.owner() }));
  },
});
