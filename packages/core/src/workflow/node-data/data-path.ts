import { cutText } from '../../text/cut-text';
import { inQuotes, isIdentifier } from '../graph/node-references';

/** The keys and places that lead from an item to one value in it. */
export type DataPath = readonly (string | number)[];

/** What Expressions call the item that reaches the node itself. */
export const ITEM_ROOT = '$json';

/** What they call the item of a node further back. */
export const rootOfNode = (nodeName: string): string => `$(${quoted(nodeName)}).item.json`;

/** The Expression that gives the value. Without a root, the path begins with the name of a variable. */
export function expressionFor(path: DataPath, root = ITEM_ROOT): string {
  const steps = path.map((step) => {
    if (typeof step === 'number') return `[${step}]`;
    return isIdentifier(step) ? `.${step}` : `[${quoted(step)}]`;
  });
  const code = root + steps.join('');
  return `{{ ${root === '' ? code.replace(/^\./, '') : code} }}`;
}

const LONGEST_LABEL = 30;

/** What the pill shows that carries the value: its key, or the place in its list. */
export function pillLabel(path: DataPath): string {
  const at = path.findLastIndex((step) => typeof step === 'string');
  const places = path.slice(at + 1).map((place) => `[${place}]`);
  return cutText((path[at] ?? '資料') + places.join(''), LONGEST_LABEL, '…');
}

const LONGEST_TIP = 200;

/** What a drag of the value writes, as far as anybody reads it. */
export const dragTip = (path: DataPath, root: string): string =>
  // The steps behind these would be cut off, and deep data has thousands of them.
  `拖曳 ${cutText(expressionFor(path.slice(0, LONGEST_TIP / 2), root), LONGEST_TIP, '…')}`;

/** A rename finds the name between either kind of quotes. */
function quoted(text: string): string {
  const quote = text.includes("'") ? '"' : "'";
  return quote + inQuotes(text, quote) + quote;
}
