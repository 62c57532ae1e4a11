// Writes plain PDF files of Chinese text: A4, one column, with page numbers. No fonts are embedded, so the files stay
// small. The viewer's own fonts have no emoji, which are therefore drawn.
import { sum } from '@/utils/lists';
import { deflateSync } from 'node:zlib';
import { drawEmoji, emojiWidth, isEmoji } from './emoji';
import type { PackedPicture } from './png';

/** Each mark makes the following characters superscript, subscript or normal. */
export const marks = { raised: '\ue002', lowered: '\ue003', plain: '\ue001' };

/** Red, green and blue, each from 0 to 255. */
export type Colour = [number, number, number];

/** A stretch of a paragraph with a look of its own. */
export interface Span {
  text: string;
  colour?: Colour;
  background?: Colour;
  isStruck?: boolean;
  isUnderlined?: boolean;
}

export interface Paragraph {
  text: string | Span[];
  size?: number;
  /** The space above the paragraph, in points. */
  gap?: number;
  /** Starts a new page with this paragraph. */
  onNewPage?: boolean;
}

/** A place on a page, which is counted from 1. The rest are fractions of the page, measured from its top left corner. */
interface Box {
  page: number;
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Content at a fixed place, over the paragraphs. A text is one line, centred vertically; a picture fills its box. */
export type Placed = Box & ({ text: string } | { picture: PackedPicture });

const page = { width: 595, height: 842, margin: 56 };
const small = 0.7;

interface Run extends Span, Piece {
  /** `size` and `rise` are fractions of the line's font size. */
  size: number;
  rise: number;
}

interface Line {
  runs: Run[];
  size: number;
  gap: number;
  onNewPage?: boolean;
}

const charactersBetween = (first: number, last: number): string =>
  String.fromCharCode(...Array.from({ length: last - first + 1 }, (_, index) => first + index));

/** The characters of the Latin font in the order of its encoding, from the space on. Five codes stand for nothing. */
const latinCharacters = [
  charactersBetween(0x20, 0x7f),
  '€\0‚ƒ„…†‡ˆ‰Š‹Œ\0Ž\0\0‘’“”•–—˜™š›œ\0žŸ',
  charactersBetween(0xa0, 0xff),
].join('');

/** Helvetica's widths of these characters, in thousandths. */
const latinWidths = [
  278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556, 556, 556,
  556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667, 722, 722, 667, 611, 778, 722, 278,
  500, 667, 556, 833, 722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 278, 278, 278, 469,
  556, 333, 556, 556, 500, 556, 556, 278, 556, 556, 222, 222, 500, 222, 833, 556, 556, 556, 556, 333, 500,
  278, 556, 500, 722, 500, 500, 500, 334, 260, 334, 584, 0, 556, 0, 222, 556, 333, 1000, 556, 556, 333, 1000,
  667, 333, 1000, 0, 611, 0, 0, 222, 222, 333, 333, 350, 556, 1000, 333, 1000, 500, 333, 944, 0, 500, 667,
  278, 333, 556, 556, 556, 556, 260, 556, 333, 737, 370, 556, 584, 333, 737, 333, 400, 584, 333, 333, 333,
  556, 537, 278, 333, 333, 365, 556, 834, 834, 834, 611, 667, 667, 667, 667, 667, 667, 1000, 722, 667, 667,
  667, 667, 278, 278, 278, 278, 722, 722, 778, 778, 778, 778, 778, 584, 778, 722, 722, 722, 722, 667, 667,
  611, 556, 556, 556, 556, 556, 556, 889, 500, 556, 556, 556, 556, 278, 278, 278, 278, 556, 556, 556, 556,
  556, 556, 556, 584, 611, 556, 556, 556, 556, 500, 556, 500,
];

/** A font whose characters are single bytes. The Chinese font's are not, and are all as wide as the font size. */
interface Font {
  name: string;
  /** The code of each character, and its width in thousandths of the font size. */
  glyphs: Map<string, { code: number; width: number }>;
}

const latin: Font = {
  name: 'Latin',
  glyphs: new Map(latinWidths.map((width, at) => [latinCharacters.charAt(at), { code: at + 32, width }])),
};

/** Signs of logic and mathematics that both other fonts lack. */
const symbol: Font = {
  name: 'Symbol',
  glyphs: new Map([
    ['∀', { code: 34, width: 713 }],
    ['∃', { code: 36, width: 549 }],
    ['−', { code: 45, width: 549 }],
    ['↔', { code: 171, width: 1042 }],
    ['∅', { code: 198, width: 823 }],
    ['⊃', { code: 201, width: 713 }],
    ['⊇', { code: 202, width: 713 }],
    ['⊄', { code: 203, width: 713 }],
    ['⊂', { code: 204, width: 713 }],
    ['⊆', { code: 205, width: 713 }],
    ['∉', { code: 207, width: 713 }],
    ['⇔', { code: 219, width: 1042 }],
    ['⇐', { code: 220, width: 987 }],
    ['⇒', { code: 222, width: 987 }],
  ]),
};

/**
 * What the Latin font writes. The Chinese font lacks some of these signs, such as "¬". Chinese text writes others, such as
 * "×" and its quotation marks, as wide as its characters.
 */
const latinSigns = { inChinese: '!-~\u00a0-£¥¦©-¬¯²-¶¸-ÖØ-öø-ÿ™', inEnglish: '!-~\u00a0-¬¯-ÿ‘’“”–—…•€™' };

const isEnglish = (text: string) => /[a-z]/i.test(text) && !/\p{Script=Han}/u.test(text);

/** A part of a text that one font writes. */
interface Piece {
  text: string;
  /** The Chinese font by default. */
  font?: Font;
}

function textWidth({ text, font }: Piece): number {
  const characters = Array.from(text);
  return font ? sum(characters.map((one) => font.glyphs.get(one)?.width ?? 0)) / 1000 : characters.length;
}

/** Skin tones, joiners and other signs that only change the emoji before them. They are left out. */
const emojiModifiers = /\p{Emoji_Modifier}|\p{Variation_Selector}|\u200d|\u20e3|[\u{e0020}-\u{e007f}]/gu;

/** The parts of a text between which a line may break. A word that is longer than a line is broken anywhere. */
function piecesOf(text: string, room: number): Piece[] {
  const signs = isEnglish(text) ? latinSigns.inEnglish : latinSigns.inChinese;
  const symbols = Array.from(symbol.glyphs.keys()).join('');
  const parts = new RegExp(
    `[\ue001-\ue003]|([ ]|[${signs}]+)|([${symbols}]+)|[^${signs}][，。；：？！、）”》]*`,
    'gu',
  );
  return Array.from(text.replace(emojiModifiers, '').matchAll(parts)).flatMap(([part, isLatin, isSymbol]) => {
    const piece = { text: part, font: isLatin ? latin : isSymbol ? symbol : undefined };
    return textWidth(piece) > room ? Array.from(part, (one) => ({ ...piece, text: one })) : piece;
  });
}

/**
 * Breaks between any two characters, but not before a closing mark and not within a word or number. Pieces that look
 * alike become one run, because every run costs time and space in the file.
 */
function linesOf({ text, size = 10.5, gap = 0, onNewPage }: Paragraph): Line[] {
  const room = (page.width - 2 * page.margin) / size;
  const spans = typeof text === 'string' ? [{ text }] : text;
  const pieces = spans.flatMap((span) => piecesOf(span.text, room).map((piece) => ({ span, piece })));
  const lines: Line[] = [];
  let line: Line = { runs: [], size, gap, onNewPage };
  let used = 0;
  let style = { size: 1, rise: 0 };
  let last: { run: Run; look: unknown[] } | undefined;
  for (const { span, piece } of pieces) {
    const width = style.size * textWidth(piece);
    const mayHang = used <= room && /^[ ，。；：？！、）”》]/.test(piece.text);
    if (used + width > room && used > 0 && !mayHang) {
      lines.push(line);
      line = { runs: [], size, gap: 0 };
      used = 0;
      last = undefined;
    }
    if (piece.text === marks.raised) style = { size: small, rise: 0.35 };
    else if (piece.text === marks.lowered) style = { size: small, rise: -0.15 };
    else if (piece.text === marks.plain) style = { size: 1, rise: 0 };
    else {
      const look = [span.colour, span.background, span.isStruck, span.isUnderlined, style, piece.font];
      if (last && look.every((part, at) => part === last?.look[at])) last.run.text += piece.text;
      else {
        last = { run: { ...span, ...piece, ...style }, look };
        line.runs.push(last.run);
      }
      used += width;
    }
  }
  return [...lines, line];
}

const number = (value: number) => String(Math.round(100 * value) / 100);

/** The text in UTF-16, the high byte of each character first. */
const hex = (text: string) => Buffer.from(text, 'utf16le').swap16().toString('hex');

/** An emoji leaves a gap of one character, over which it is drawn. */
const inChinese = (text: string) =>
  Array.from(text).some(isEmoji)
    ? Array.from(text, (character) => (isEmoji(character) ? '> Tj [-1000] TJ <' : hex(character))).join('')
    : hex(text);

/** The text in the encoding of its font. Signs that are not ASCII, and those with a meaning in PDF, are octal numbers. */
const inBytes = (text: string, { glyphs }: Font) =>
  text.replace(/[^ -~]|[\\()]/g, (sign) => `\\${glyphs.get(sign)?.code.toString(8).padStart(3, '0')}`);

/** The font and the text in its encoding. */
const shown = ({ text, font }: Piece, size: number) =>
  font
    ? `/${font.name} ${number(size)} Tf (${inBytes(text, font)}) Tj`
    : `/Chinese ${number(size)} Tf <${inChinese(text)}> Tj`;

const fill = (colour: Colour = [0, 0, 0]) => `${colour.map((part) => number(part / 255)).join(' ')} rg`;

const emojiName = (character: string) => `/Emoji${hex(character)}`;

/** The emoji of a run that begins at this place. In a run with emoji, every character is as wide as the font size. */
const emojiIn = ({ text, colour }: Run, size: number, x: number, y: number): string[] =>
  Array.from(text).flatMap((character, index) => {
    if (!isEmoji(character)) return [];
    const place = [size, 0, 0, size, x + index * size, y].map(number).join(' ');
    return [`q ${fill(colour)} ${place} cm ${emojiName(character)} Do Q`];
  });

/** What is drawn and not written in a line: backgrounds, emoji, strike-through lines and underlines. */
function decorations({ runs, size }: Line, x: number, y: number): string[] {
  let end = x;
  return runs.flatMap((run) => {
    const [start, width] = [end, size * run.size * textWidth(run)];
    end += width;
    const bar = (colour: Colour | undefined, rise: number, height: number) =>
      `${fill(colour)} ${[start, y + size * rise, width, size * height].map(number).join(' ')} re f`;
    return [
      ...(run.background ? [bar(run.background, -0.25, 1.25)] : []),
      ...emojiIn(run, size * run.size, start, y + size * run.rise),
      ...(run.isStruck ? [bar(run.colour, 0.3, 0.06)] : []),
      ...(run.isUnderlined ? [bar(run.colour, -0.2, 0.06)] : []),
    ];
  });
}

const write = (line: Line, x: number, y: number) =>
  [
    ...decorations(line, x, y),
    `BT 1 0 0 1 ${number(x)} ${number(y)} Tm`,
    ...line.runs.map(
      (run) => `${fill(run.colour)} ${number(line.size * run.rise)} Ts ${shown(run, line.size * run.size)}`,
    ),
    'ET',
  ].join('\n');

function pagesOf(paragraphs: Paragraph[]): string[] {
  const pages: string[][] = [[]];
  let y = page.height - page.margin;
  for (const line of paragraphs.flatMap(linesOf)) {
    y -= line.gap + 1.65 * line.size;
    if (y < page.margin || line.onNewPage) {
      pages.push([]);
      y = page.height - page.margin - 1.65 * line.size;
    }
    pages.at(-1)?.push(write(line, page.margin, y));
  }
  return pages.map((lines, index) => {
    const foot = {
      runs: [{ text: `${index + 1} / ${pages.length}`, font: latin, size: 1, rise: 0 }],
      size: 9,
      gap: 0,
    };
    return [...lines, write(foot, page.width / 2 - 12, page.margin / 2)].join('\n');
  });
}

const placedTextSize = 11;

/** A picture is drawn by the name under which `pdf` lists it among the resources. */
function drawPlaced(item: Placed, pictureName: string): string {
  const [width, height] = [item.width * page.width, item.height * page.height];
  const [x, y] = [item.x * page.width, (1 - item.y) * page.height - height];
  if ('picture' in item)
    return `q ${[width, 0, 0, height, x, y].map(number).join(' ')} cm ${pictureName} Do Q`;
  const runs = piecesOf(item.text, Infinity).map((piece) => ({ ...piece, size: 1, rise: 0 }));
  return write({ runs, size: placedTextSize, gap: 0 }, x, y + height / 2 - 0.35 * placedTextSize);
}

const packedStream = (packed: Buffer, entries: string): string =>
  `<<${entries}/Length ${packed.length}/Filter/FlateDecode>>stream\n${packed.toString('latin1')}\nendstream`;

const stream = (content: string, entries = ''): string => packedStream(deflateSync(content), entries);

/** A PDF image has no alpha channel, so the transparency goes into a second object, which follows the first. */
function pictureObjects({ width, height, colours, alpha }: PackedPicture, objectNumber: number): string[] {
  const image = `/Type/XObject/Subtype/Image/Width ${width}/Height ${height}/BitsPerComponent 8`;
  return [
    packedStream(colours, `${image}/ColorSpace/DeviceRGB/SMask ${objectNumber + 1} 0 R`),
    packedStream(alpha, `${image}/ColorSpace/DeviceGray`),
  ];
}

/** The emoji are drawn one em wide, in the colour of the text around. */
function emojiObject(character: string): string {
  const scale = (1 / emojiWidth).toFixed(8);
  const box = `/BBox[0 ${-emojiWidth} ${emojiWidth} ${emojiWidth}]/Matrix[${scale} 0 0 ${scale} 0 0]`;
  return stream(drawEmoji(character), `/Type/XObject/Subtype/Form${box}`);
}

/** Every emoji of the document, once. */
function emojiOf(paragraphs: Paragraph[], placed: Placed[]): string[] {
  const texts = [...paragraphs, ...placed].map((item) => ('text' in item ? item.text : ''));
  const characters = texts.map((text) =>
    typeof text === 'string' ? text : text.map((span) => span.text).join(''),
  );
  return [...new Set(characters.join('').replace(emojiModifiers, ''))].filter(isEmoji);
}

export function pdf(paragraphs: Paragraph[], placed: Placed[] = []): Uint8Array<ArrayBuffer> {
  const pictures = placed.filter((item) => 'picture' in item);
  const nameOf = (item: Placed) => `/Picture${placed.indexOf(item)}`;
  const contents = pagesOf(paragraphs).map((content, index) => {
    const onPage = placed.filter((item) => item.page === index + 1);
    return [content, ...onPage.map((item) => drawPlaced(item, nameOf(item)))].join('\n');
  });
  const firstPage = 8;
  const firstPicture = firstPage + 2 * contents.length;
  const emoji = emojiOf(paragraphs, placed);
  const firstEmoji = firstPicture + 2 * pictures.length;
  const drawings = [
    ...pictures.map((item, index) => `${nameOf(item)} ${firstPicture + 2 * index} 0 R`),
    ...emoji.map((character, index) => `${emojiName(character)} ${firstEmoji + index} 0 R`),
  ];
  const kids = contents.map((_, index) => `${firstPage + 2 * index} 0 R`);
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${contents.length}/Kids[${kids.join(' ')}]/MediaBox[0 0 ${page.width} ${page.height}]/Resources<</Font<</Chinese 3 0 R/Latin 6 0 R/Symbol 7 0 R>>/XObject<<${drawings.join('')}>>>>>>`,
    '<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UTF16-H/DescendantFonts[4 0 R]>>',
    '<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 4>>/DW 1000/FontDescriptor 5 0 R>>',
    '<</Type/FontDescriptor/FontName/STSong-Light/Flags 6/FontBBox[-25 -254 1000 880]/ItalicAngle 0/Ascent 880/Descent -120/CapHeight 880/StemV 93>>',
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
    '<</Type/Font/Subtype/Type1/BaseFont/Symbol>>',
    ...contents.flatMap((content, index) => [
      `<</Type/Page/Parent 2 0 R/Contents ${firstPage + 2 * index + 1} 0 R>>`,
      stream(content),
    ]),
    ...pictures.flatMap(({ picture }, index) => pictureObjects(picture, firstPicture + 2 * index)),
    ...emoji.map(emojiObject),
  ];
  let file = '%PDF-1.5\n%\xe2\xe3\xcf\xd3\n';
  const places = objects.map((object, index) => {
    const at = file.length;
    file += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(at).padStart(10, '0')} 00000 n \n`;
  });
  const table = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`;
  file += `trailer\n<</Size ${objects.length + 1}/Root 1 0 R>>\nstartxref\n${table}\n%%EOF\n`;
  return new Uint8Array(Buffer.from(file, 'latin1'));
}
