import { cutText } from '../../text/cut-text';
import { inQuotes, isIdentifier } from '../graph/node-references';

/** The keys and indexes that lead from an item to a value in it. */
export type DataPath = readonly (string | number)[];

/** The expression for the item that reaches the node itself. */
export const ITEM_ROOT = '$json';

/** The expression for the item of a node before it. */
export const rootOfNode = (nodeName: string): string => `$(${quoted(nodeName)}).item.json`;

/** The expression for a value. If `root` is empty, the path begins with the name of a variable. */
export function expressionFor(path: DataPath, root = ITEM_ROOT): string {
  const steps = path.map((step) => {
    if (typeof step === 'number') return `[${step}]`;
    return isIdentifier(step) ? `.${step}` : `[${quoted(step)}]`;
  });
  const code = root + steps.join('');
  return `{{ ${root === '' ? code.replace(/^\./, '') : code} }}`;
}

const LONGEST_LABEL = 30;

/** The short label while a value is dragged: its key, followed by its index in a list. */
export function pillLabel(path: DataPath): string {
  const at = path.findLastIndex((step) => typeof step === 'string');
  const places = path.slice(at + 1).map((place) => `[${place}]`);
  return cutText((path[at] ?? '資料') + places.join(''), LONGEST_LABEL, '…');
}

const LONGEST_TIP = 200;

/** The tooltip with the expression that a drag inserts. Long ones are cut off. */
export const dragTip = (path: DataPath, root: string): string =>
  // Deep data may have thousands of steps, and those after the limit would be cut off anyway.
  `拖曳 ${cutText(expressionFor(path.slice(0, LONGEST_TIP / 2), root), LONGEST_TIP, '…')}`;

/** Both kinds of quotation marks are found when the node is renamed. */
function quoted(text: string): string {
  const quote = text.includes("'") ? '"' : "'";
  return quote + inQuotes(text, quote) + quote;
}
