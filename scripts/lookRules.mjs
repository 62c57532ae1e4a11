// Lint rules that keep the look in one place: colours, type sizes, corners and layers are named, not written out.

const colourValue = /#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})\b|\b(?:rgb|hsl|hwb|(?:ok)?l(?:ab|ch))a?\(/i;
/**
 * The lookarounds refuse a neighbouring letter, digit or hyphen, so white-space and
 * var(--red-soft) pass while "1px solid red" is caught.
 */
const colourWord =
  /(?<![\w-])(?:white|black|gr[ae]y|silver|red|orange|gold|yellow|green|blue|purple|pink)(?![\w-])/;
const fixedLength = /\d(?:r?px|pt|rem|vw|vh)\b/;

/** What a declaration writes out although there are tokens for it. */
function literalIn(property, value) {
  // Colour is tested first, and one declaration gives at most one report: "font: 12px red" is a
  // colour, not a size.
  if (colourValue.test(value) || colourWord.test(value)) return 'colour';
  if (/^font(-size)?$/.test(property) && fixedLength.test(value)) return 'size';
  if (property.endsWith('radius') && fixedLength.test(value)) return 'corner';
  // Up to 2 orders neighbours inside one component.
  if (property === 'z-index' && Number(value) > 2) return 'layer';
}

/**
 * Replaces text by as many spaces, which keeps every later index valid for the report's position.
 */
const blanked = (text) => ' '.repeat(text.length);
/**
 * Matches the inside of a style block whose tags begin a line, or of a plain style attribute.
 */
const styleParts = /(?<=^<style[^>]*>).*?(?=^<\/style>)|(?<=\sstyle=")[^"]*/gms;
const declarations = /([\w-]+)\s*:([^;{}]+)(?=[;}]|$)/g;

const styles = {
  meta: {
    messages: {
      colour: 'Take the colour from components/tokens.css.',
      size: 'Take the size from components/tokens.css: --text-… or --icon-….',
      corner: 'Take the corner from components/tokens.css: --radius-….',
      layer: 'Take the layer from components/tokens.css: --layer-….',
    },
  },
  create: (context) => ({
    Program() {
      const { sourceCode } = context;
      for (const part of sourceCode.text.matchAll(styleParts)) {
        // Comments and url(…) may hold colons, semicolons or colour names that are no
        // declarations.
        const css = part[0].replace(/\/\*.*?\*\/|url\([^)]*\)/gs, blanked);
        for (const { 1: property, 2: value, index } of css.matchAll(declarations)) {
          const messageId = literalIn(property, value);
          if (messageId) context.report({ messageId, loc: sourceCode.getLocFromIndex(part.index + index) });
        }
      }
    },
  }),
};

const scripts = {
  meta: {
    messages: {
      colour:
        "Write 'var(--…)' with a name from components/tokens.css; charts have components/charts/look.ts.",
      size: 'Take the size from components/tokens.css; charts have components/charts/look.ts.',
    },
  },
  create(context) {
    const report = (node, messageId) => context.report({ node, messageId });
    const visitor = {
      'Literal, VAttribute[key.name!="style"] > VLiteral'(node) {
        // Only a string that starts with a colour counts: '#fff' is reported, 'var(--text, #fff)'
        // is not.
        if (typeof node.value === 'string' && node.value.search(colourValue) === 0) report(node, 'colour');
      },
      'Property[key.name=/^(fontSize|borderRadius)$/] > Literal.value'(node) {
        // Any literal fontSize is reported, even a bare 14; a borderRadius only with a unit, so 4
        // passes and '4px' doesn't.
        if (node.parent.key.name === 'fontSize' || fixedLength.test(node.raw)) report(node, 'size');
      },
    };
    // In a .vue file the parser offers this helper, which walks template and script with the same
    // visitor. Elsewhere it is absent, and the plain visitor is enough.
    return context.sourceCode.parserServices.defineTemplateBodyVisitor?.(visitor, visitor) ?? visitor;
  },
};

export default { rules: { styles, scripts } };
