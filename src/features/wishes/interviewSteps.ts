// The steps of the mock interview, which the wish wall advertises.
import { shape, text } from '@/api/read';
import { settings } from '@/settings';

export const readStep = shape({ num: text, title: text, desc: text, imgUrl: text });
export type Step = ReturnType<typeof readStep>;

/** The wall shows these steps until configuration record 14 has arrived. The local service sends the same ones. */
export const builtInSteps: Step[] = [
  { title: '面试前“摸底调研”', desc: '老师先了解你的院校、经历和担心的问题，定下练习重点。' },
  { title: '1次1v1简历修改', desc: '逐句改到每一行都经得起追问。' },
  { title: '4次2v1模拟面试', desc: '两位老师按目标院校的流程提问，全程计时。' },
  { title: '4次2v1面试复盘', desc: '回看录像，逐题给出更好的说法。' },
  { title: 'n次面试答疑', desc: '面试前随时提问，当天回复。' },
].map((step, index) => ({
  ...step,
  num: `模拟面试步骤演示${'①②③④⑤'.charAt(index)}`,
  imgUrl: settings.interviewStepPicture.replace('#', String(index + 1)),
}));
