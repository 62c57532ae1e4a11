// Parses and sanitises outside HTML. Only the elements and attributes in the allow-lists below get through.
import { readAddress } from '@/utils/readAddress';
import { type ElementNode, type RichNode, textNode } from './nodes';
import { safeStyle } from './safeStyle';

const words = (text: string) => text.split(' ');

const kept = words(
  'b blockquote br caption code col colgroup dd del div dl dt em h1 h2 h3 h4 h5 h6 hr i img ins li mark ol p ' +
    'pre rp rt ruby s small span strong sub sup table tbody td tfoot th thead tr u ul',
);
const drawnAs = new Map([
  ...kept.map((name) => [name, name] as const),
  ...words(
    'address article aside center details figure figcaption footer header main nav section summary',
  ).map((name) => [name, 'div'] as const),
  ['a', 'span'],
  ['font', 'span'],
  ['strike', 's'],
  ['tt', 'code'],
]);
const leftOut = new Set(
  words(
    'audio base canvas embed head iframe input link math meta noscript object script select source style svg ' +
      'template textarea title track video',
  ),
);
/** The allowed elements. Any other element is dropped, but its content is kept. */
const known = new Set([
  ...drawnAs.keys(),
  ...leftOut,
  ...words(
    'abbr bdi bdo big body button cite dfn fieldset form html kbd label nobr picture q samp time var wbr',
  ),
]);

function opensTag(name: string, rest: string): boolean {
  // One letter may as well be a variable: only real attributes make "a<b …>" a tag.
  if (name.length === 1 && !/^(\s*\/?|\s+[\w-]+\s*=.*)$/s.test(rest)) return false;
  return /^([\s/]|$)/.test(rest) && (known.has(name.toLowerCase()) || name.includes(':'));
}

// Neither pattern rescans text after a failed match. Otherwise a long text with unclosed tags would take seconds.
const comment = /<!--.*?(-->|$)/gs;
const bracket = /<(?=([!?][^<>]*>)|\/?([a-z][a-z\d:]*)(?![a-z\d:])((?:"[^"]*"|'[^']*'|[^'"<>])*)>|)/gi;

/** Escapes each "<" that opens no known tag: "a<b", "x<3", "若p<q ，则". The parser would swallow what follows. */
export function escapeLooseBrackets(html: string): string {
  return html
    .replace(comment, (text, end) => (end ? '' : text))
    .replace(bracket, (_, declaration?: string, name?: string, rest = '') =>
      declaration || (name && opensTag(name, String(rest))) ? '<' : '&lt;',
    );
}

/** Allows the app's own pictures and HTTPS addresses. An "http:" address is upgraded to HTTPS. */
function imageAddress(text: string): string | undefined {
  const url = readAddress(text);
  if (url?.origin === new URL(document.baseURI).origin) return url.href;
  if (url?.protocol === 'http:') url.protocol = 'https:';
  return url?.protocol === 'https:' ? url.href : undefined;
}

const number = (text: string) => (/^\d{1,4}$/.test(text.trim()) ? text.trim() : undefined);
const plain = (text: string) => text;
const oneOf = (allowed: string) => (text: string) => (words(allowed).includes(text) ? text : undefined);

const attributesOf: Record<string, Record<string, (value: string) => string | undefined>> = {
  img: { src: imageAddress, alt: plain, width: number, height: number },
  // The data attributes are those of a check list.
  li: { value: number, 'data-type': oneOf('taskItem'), 'data-checked': oneOf('true false') },
  ol: { start: number },
  ul: { 'data-type': oneOf('taskList') },
  td: { colspan: number, rowspan: number },
  th: { colspan: number, rowspan: number },
};

/** Converts the presentational attributes of older HTML into styles. */
function styleOf(element: Element): string {
  const said = [
    element.localName === 'center' ? 'text-align:center' : '',
    element.hasAttribute('align') ? `text-align:${element.getAttribute('align') ?? ''}` : '',
    element.hasAttribute('color') ? `color:${element.getAttribute('color') ?? ''}` : '',
    element.getAttribute('style') ?? '',
  ];
  return safeStyle(said.join(';'), element.localName);
}

type Admission = Pick<ElementNode, 'name' | 'attrs'> | 'content' | 'nothing';

function admitOutside(element: Element): Admission {
  if (element.namespaceURI !== 'http://www.w3.org/1999/xhtml' || leftOut.has(element.localName)) {
    return 'nothing';
  }
  const name = drawnAs.get(element.localName);
  if (!name) return 'content';
  const attrs: Record<string, string> = {};
  for (const [attribute, read] of Object.entries(attributesOf[name] ?? {})) {
    const value = read(element.getAttribute(attribute) ?? '');
    if (value) attrs[attribute] = value;
  }
  const style = styleOf(element);
  if (style) attrs.style = style;
  return { name, attrs };
}

/**
 * The typesetter's own markup keeps its classes and styles. Its runs and struts get the class names that our code uses.
 */
function admitFormula(element: Element): Admission {
  const attrs: Record<string, string> = {};
  for (const { name, value } of element.attributes) {
    if (name === 'class') attrs.class = value.replace(/^katex-(base|strut)$/, '$& $1');
    else if (name !== 'xmlns') attrs[name] = value;
  }
  return { name: element.localName, attrs };
}

/** Adjacent texts are merged into one node, because a formula may span an element that was dropped between them. */
function walk(parent: Node, admit: (element: Element) => Admission, nodes: RichNode[] = []): RichNode[] {
  for (let child = parent.firstChild; child; child = child.nextSibling) {
    if (child instanceof Text) {
      const last = nodes.at(-1);
      if (last && 'type' in last) nodes[nodes.length - 1] = textNode(last.text + child.data);
      else nodes.push(textNode(child.data));
    } else if (child instanceof Element) {
      const admission = admit(child);
      if (admission === 'content') walk(child, admit, nodes);
      else if (admission !== 'nothing') nodes.push({ ...admission, children: walk(child, admit) });
    }
  }
  return nodes;
}

// Without the opening tag the parser would drop the blanks with which a text begins.
const parse = (html: string) => new DOMParser().parseFromString(`<body>${html}`, 'text/html').body;

export function parseHtml(html: string): RichNode[] {
  if (!/[<&]/.test(html)) return html ? [textNode(html)] : [];
  return walk(parse(escapeLooseBrackets(html)), admitOutside);
}

export function parseFormula(html: string): RichNode[] {
  return walk(parse(html), admitFormula);
}
