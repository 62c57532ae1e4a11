// What the sheet shows below a stem. The question's type decides on the layout.
import { optionLetters, optionOf } from '@/questions/bank/question';
import { isListAnswered, isObjectiveQuestion, type Asked } from '@/questions/reexamine/question';

interface Solution {
  options: { letter: string; content: string }[];
  parts: { title: string; content: string }[];
}

/** `asked` is the question itself or, for a type with sub-questions, one of those. */
export function solutionOf(question: { queType: string }, asked: Asked): Solution {
  const analysis = asked.analysis ? [{ title: '题目解析', content: asked.analysis }] : [];
  if (isObjectiveQuestion(question)) {
    const alwaysShown = isListAnswered(question) ? 4 : 2;
    return {
      options: optionLetters
        .map((letter) => ({ letter, content: optionOf(asked, letter) }))
        .filter(({ content }, index) => index < alwaysShown || content),
      parts: [{ title: '正确答案', content: asked.rightAnswer }, ...analysis],
    };
  }
  // A subjective sub-question keeps its reference answer in `analysis`.
  const parts = isListAnswered(question)
    ? [{ title: '参考答案', content: asked.analysis }]
    : [{ title: '参考答案', content: asked.rightAnswer }, ...analysis];
  return { options: [], parts };
}
