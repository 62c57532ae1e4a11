// The printable PDFs of a mock exam: one with the questions, and one with the solutions.
import { isSubjective, optionLetters } from '@/questions/bank/question';
import { grouped } from '@/utils/lists';
import { calls, open, type Call } from '../../call';
import { fileNotFound, pdfResponse } from '../../files/downloads';
import { announcedPaper, type Paper, type PaperQuestion } from '../../catalogue/exams/papers';
import { plainText } from '../banks/plainText';
import { marks, pdf, type Paragraph } from '../../files/pdf';
import type { RecordStore } from '../../records';
import { keptPaper } from './keptPapers';

const signs: Record<string, string> = {
  times: '×',
  div: '÷',
  pm: '±',
  cdot: '·',
  cdots: '…',
  pi: 'π',
  leqslant: '≤',
  geqslant: '≥',
  neq: '≠',
  triangle: '△',
  parallel: '∥',
  neg: '¬',
  rightarrow: '→',
  lg: 'lg ',
  log: 'log',
  left: '',
  right: '',
};

const enclosed = (part: string) => (/^([\w.π]+|\(.*\))$/.test(part) ? part : `(${part})`);

/** Writes TeX as plain text, so that \dfrac{a+1}{2} becomes (a+1)/2. Inner groups are converted first. */
function plainFormula(source: string): string {
  let formula = source;
  for (let before = ''; before !== formula;) {
    before = formula;
    formula = formula
      .replace(/\\d?frac\{([^{}]*)\}\{([^{}]*)\}/, (_, over: string, under: string) =>
        [over, under].map(enclosed).join('/'),
      )
      .replace(/\\sqrt\{([^{}]*)\}/, (_, root: string) => `√${enclosed(root)}`)
      .replace(/\\bar\{?([^{}])\}?/, '$1的平均值')
      .replace(
        /\^(?:\{([^{}]*)\}|([^{}\\]))/,
        (_, group = '', one = '') => `${marks.raised}${group}${one}${marks.plain}`,
      )
      .replace(
        /_(?:\{([^{}]*)\}|([^{}\\]))/,
        (_, group = '', one = '') => `${marks.lowered}${group}${one}${marks.plain}`,
      );
  }
  return formula
    .replace(/\\([a-z]+) ?/gi, (_, name: string) => signs[name] ?? name)
    .replace(/\\([{}%])/g, '$1');
}

const textsOf = (html: string): string[] =>
  html
    .replace(/<img[^>]* alt="([^"]*)"[^>]*>/g, '（图：$1）')
    .split(/<\/p>|<br ?\/?>|<\/tr>/)
    .map((part) =>
      plainText(part.replace(/<\/t[dh]>/g, '　')).replace(/\$\$?([^$]+)\$?\$/g, (_, formula: string) =>
        plainFormula(formula),
      ),
    )
    .filter((part) => part.trim() !== '');

const paragraphs = (html: string): Paragraph[] => textsOf(html).map((text) => ({ text }));

function optionsOf(question: PaperQuestion): string[] {
  if (isSubjective(question)) return [];
  const options = optionLetters.map(
    (letter) => `${letter}．${textsOf(question[`select${letter}`]).join('')}`,
  );
  const oneLine = options.join('　　');
  return oneLine.length < 60 ? [oneLine] : options;
}

function printed(question: PaperQuestion, place: number): Paragraph[] {
  const [first = '', ...others] = textsOf(question.question);
  const rest = [...others, ...optionsOf(question)];
  return [{ text: `${place}．${first}`, gap: 10 }, ...rest.map((text) => ({ text }))];
}

const solved = ({ rightAnswer, analysis, ...question }: PaperQuestion, place: number): Paragraph[] => [
  { text: `${place}．${isSubjective(question) ? '参考范文' : rightAnswer}`, gap: 10 },
  ...(isSubjective(question) ? paragraphs(rightAnswer) : []),
  ...paragraphs(analysis),
];

function print(paper: Paper, title: string, note: string, body: typeof printed): Uint8Array<ArrayBuffer> {
  const places = new Map(paper.questions.map((question, index) => [question, index + 1]));
  return pdf([
    { text: `${paper.name}${title}`, size: 18 },
    { text: `满分${paper.totalScore}分，限时${paper.totalTime}分钟${note}`, gap: 6 },
    ...grouped(paper.questions, ({ subject }) => subject).flatMap(([subject, questions]) => [
      { text: subject, size: 14, gap: 18 },
      ...questions.flatMap((question) => body(question, places.get(question) ?? 0)),
    ]),
  ]);
}

const prints = {
  'paper.pdf': (paper: Paper) => print(paper, '', '　　姓名：　　　　　　　　', printed),
  'answers.pdf': (paper: Paper) => print(paper, ' 解析', '', solved),
};
type Print = keyof typeof prints;

/** The newest files of each service, by their addresses. */
const made = new WeakMap<RecordStore, Map<string, Uint8Array<ArrayBuffer>>>();
const mostMade = 20;

/** Many students print an exam in the minutes before it starts, so each file is made once. */
function madeOnce(store: RecordStore, paper: Paper, name: Print): Uint8Array<ArrayBuffer> {
  const files = made.get(store) ?? new Map<string, Uint8Array<ArrayBuffer>>();
  made.set(store, files);
  const key = `${paper.id} ${name}`;
  const file = files.get(key) ?? prints[name](keptPaper(store, paper));
  files.set(key, file);
  for (const oldest of [...files.keys()].slice(0, -mostMade)) files.delete(oldest);
  return file;
}

const quarter = 15 * 60_000;

/** The questions can be printed a quarter of an hour before the exam, the solutions once it is over. */
function file({ now, number, text, store }: Call): Response {
  const paper = announcedPaper(number('id'), now);
  const name = text('name');
  if (paper && name === 'paper.pdf' && paper.starts.getTime() - quarter <= now.getTime())
    return pdfResponse(madeOnce(store, paper, name));
  if (paper && name === 'answers.pdf' && paper.ends <= now) return pdfResponse(madeOnce(store, paper, name));
  return fileNotFound();
}

export default calls({ 'GET /papers/:id/:name': open(file) });
