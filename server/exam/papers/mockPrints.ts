// The printable PDFs of a mock exam: one with the questions, and one with the solutions.
import { isSubjective, optionLetters } from '@/questions/bank/question';
import { grouped, sum } from '@/utils/lists';
import { calls, open, type Call } from '../../call';
import { fileNotFound, pdfResponse } from '../../files/downloads';
import {
  announcedPaper,
  asksForConditions,
  type Paper,
  type PaperQuestion,
} from '../../catalogue/exams/papers';
import { readMarkup, type Block } from '../../prints/markup';
import { print } from '../../prints/print';
import type { RecordStore } from '../../records';
import { keptPaper } from './keptPapers';
import { listedPapers } from './mockPapers';

/** The exams draw on the same questions, so the text of each one is converted once. */
const converted = new Map<string, Block[]>();

function read(html: string): Block[] {
  const blocks = converted.get(html) ?? readMarkup(html, { isQuestion: true });
  converted.set(html, blocks);
  return blocks;
}

/** An option is one line of text. */
const optionsOf = (question: PaperQuestion) =>
  optionLetters.map((letter) =>
    read(question[`select${letter}`]).flatMap((block) => ('runs' in block ? block.runs : [])),
  );

/** The sections of the examination. The template explains each of them. */
function sectionOf(question: PaperQuestion): string {
  if (isSubjective(question)) return '写作';
  if (asksForConditions(question)) return '条件充分性判断';
  return question.subject === '数学' ? '问题求解' : '逻辑推理';
}

type Numbered = PaperQuestion & { number: number };

const asked = (question: Numbered) => ({
  text: read(question.question),
  // All questions about conditions have the same options, which the section shows once.
  ...(!isSubjective(question) && !asksForConditions(question) && { options: optionsOf(question) }),
});

const solved = (question: Numbered) => ({
  answer: isSubjective(question) ? '参考范文' : question.rightAnswer,
  text: [...(isSubjective(question) ? read(question.rightAnswer) : []), ...read(question.analysis)],
});

/** What the template "exam" draws. */
function examIn({ name, totalScore, totalTime, questions }: Paper, isSolved: boolean) {
  const numbered = questions.map((question, index): Numbered => ({ ...question, number: index + 1 }));
  return {
    name,
    totalScore,
    totalTime,
    isSolved,
    sections: grouped(numbered, sectionOf).map(([title, [first, ...others]]) => ({
      title,
      score: sum([first, ...others].map(({ score }) => score)),
      ...(!isSolved && asksForConditions(first) && { options: optionsOf(first) }),
      questions: [first, ...others].map((question) => ({
        number: question.number,
        score: question.score,
        ...(isSolved ? solved(question) : asked(question)),
      })),
    })),
  };
}

const names = ['paper.pdf', 'answers.pdf'] as const;
type Name = (typeof names)[number];

/** The newest files, by their exam and name. */
const made = new Map<string, ReturnType<typeof print>>();
const mostMade = 20;

/**
 * Many students print an exam in the minutes before it starts, so each file is made once. Only `npm run dev` makes it anew
 * each time, to show a changed template.
 */
function madeOnce(store: RecordStore, paper: Paper, name: Name, askedBy: string): ReturnType<typeof print> {
  const key = `${paper.id} ${name}`;
  const file =
    (import.meta.env.PROD && made.get(key)) ||
    print({ askedBy, template: 'exam', data: examIn(keptPaper(store, paper), name === 'answers.pdf') });
  made.set(key, file);
  for (const oldest of [...made.keys()].slice(0, -mostMade)) made.delete(oldest);
  file.catch(() => made.delete(key));
  return file;
}

const quarter = 15 * 60_000;

/** The questions can be printed a quarter of an hour before the exam, the solutions once it is over. */
const mayPrint = ({ starts, ends }: Paper, name: Name, now: Date) =>
  name === 'paper.pdf' ? starts.getTime() - quarter <= now.getTime() : ends <= now;

/** Makes the files of all exams that the app lists, so that they are there when somebody opens them. */
async function makeListed(store: RecordStore, now: Date): Promise<void> {
  for (const name of names) {
    for (const paper of listedPapers(now))
      if (mayPrint(paper, name, now)) await madeOnce(store, paper, name, 'the service itself');
  }
}

async function file({ now, number, text, store, address }: Call): Promise<Response> {
  const paper = announcedPaper(number('id'), now);
  const name = names.find((known) => known === text('name'));
  if (!paper || !name || !mayPrint(paper, name, now)) return fileNotFound();
  const wanted = await madeOnce(store, paper, name, address);
  // A file that fails is made again for whoever opens it.
  if (import.meta.env.PROD) makeListed(store, now).catch(() => undefined);
  return pdfResponse(wanted);
}

export default calls({ 'GET /papers/:id/:name': open(file) });
