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

/** A rename finds the name between either kind of quotes. */
function quoted(text: string): string {
  const quote = text.includes("'") ? '"' : "'";
  return quote + inQuotes(text, quote) + quote;
}
