// The typesetter with its styles, in one chunk that is fetched for the first formula.
import 'katex/dist/katex.css';
import './formulas.css';

export { renderToString } from 'katex';
