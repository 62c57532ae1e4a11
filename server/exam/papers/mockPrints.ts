// The printable PDFs of a mock exam: one with the questions, and one with the solutions.
import { isSubjective, optionLetters } from '@/questions/bank/question';
import { grouped } from '@/utils/lists';
import { calls, open, type Call } from '../../call';
import { fileNotFound, pdfResponse } from '../../files/downloads';
import { announcedPaper, type Paper, type PaperQuestion } from '../../catalogue/exams/papers';
import { plainText } from '../banks/plainText';
import { marks, pdf, type Paragraph } from '../../files/pdf';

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
    .replace(/<img[^>]*>/g, '（图见线上试卷）')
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

function print(paper: Paper, title: string, body: typeof printed): Paragraph[] {
  const places = new Map(paper.questions.map((question, index) => [question, index + 1]));
  return [
    { text: `${paper.name}${title}`, size: 18 },
    { text: `满分${paper.totalScore}分，限时${paper.totalTime}分钟　　姓名：　　　　　　　　`, gap: 6 },
    ...grouped(paper.questions, ({ subject }) => subject).flatMap(([subject, questions]) => [
      { text: subject, size: 14, gap: 18 },
      ...questions.flatMap((question) => body(question, places.get(question) ?? 0)),
    ]),
  ];
}

const quarter = 15 * 60_000;

/** The questions can be printed a quarter of an hour before the exam, the solutions once it is over. */
function file({ now, number, text }: Call): Response {
  const paper = announcedPaper(number('id'), now);
  const name = text('name');
  if (paper && name === 'paper.pdf' && paper.starts.getTime() - quarter <= now.getTime()) {
    return reply(print(paper, '', printed));
  }
  if (paper && name === 'answers.pdf' && paper.ends <= now) return reply(print(paper, ' 解析', solved));
  return fileNotFound();
}

const reply = (content: Paragraph[]) => pdfResponse(pdf(content));

export default calls({ 'GET /papers/:id/:name': open(file) });
