// The sample sheets that the device panel can show to the camera. The local service recognises a sheet by its size, and
// each question by its background colour.

export const sheetSizes = {
  questions: { width: 1200, height: 1601 },
  blank: { width: 1200, height: 1603 },
  unreadable: { width: 1200, height: 1605 },
  slow: { width: 1200, height: 1607 },
};

export type SheetName = keyof typeof sheetSizes;

export const isSheetName = (name: string): name is SheetName => Object.hasOwn(sheetSizes, name);

export interface SheetQuestion {
  frame: { x: number; y: number; w: number; h: number };
  ground: [red: number, green: number, blue: number];
  printed: string[];
  /** The text that a recognition service would return, with its formulas in TeX. */
  question: string;
  options: string[];
}

export const sheetQuestions: SheetQuestion[] = [
  {
    frame: { x: 70, y: 190, w: 1060, h: 290 },
    ground: [255, 246, 214],
    printed: [
      '1. 一项工程，甲单独做需 12 天，乙单独做需 18 天。',
      '两人合作 4 天后，余下的由乙单独完成，还需要',
      'A. 6 天　B. 7 天　C. 8 天　D. 9 天　E. 10 天',
    ],
    question: '一项工程，甲单独做需 12 天，乙单独做需 18 天。两人合作 4 天后，余下的由乙单独完成，还需要',
    options: ['6 天', '7 天', '8 天', '9 天', '10 天'],
  },
  {
    frame: { x: 70, y: 540, w: 1060, h: 290 },
    ground: [222, 236, 255],
    printed: [
      '2. 已知 a、b 是方程 x² − 5x + 3 = 0 的两个根，',
      '则 a² + b² 的值为',
      'A. 13　　B. 16　　C. 19　　D. 22　　E. 25',
    ],
    question: '已知 $a$、$b$ 是方程 $x^2-5x+3=0$ 的两个根，则 $a^2+b^2$ 的值为',
    options: ['$13$', '$16$', '$19$', '$22$', '$25$'],
  },
  {
    frame: { x: 70, y: 890, w: 1060, h: 610 },
    ground: [220, 248, 224],
    printed: [
      '3. 只有通过初试，才能参加复试。小林参加了复试。',
      '根据以上陈述，可以得出以下哪项？',
      'A. 小林通过了复试',
      'B. 小林通过了初试',
      'C. 通过初试的人都参加了复试',
      'D. 没参加复试的人都没通过初试',
      'E. 小林已被录取',
    ],
    question: '只有通过初试，才能参加复试。小林参加了复试。根据以上陈述，可以得出以下哪项？',
    options: [
      '小林通过了复试',
      '小林通过了初试',
      '通过初试的人都参加了复试',
      '没参加复试的人都没通过初试',
      '小林已被录取',
    ],
  },
];
