import { isPlainRecord } from '../../value/is-plain-record';
import { ownValue } from '../../value/own-value';
import type { WorkflowGraph } from '../graph/workflow-graph';

// The graph stores the pinned data of a node in the form that the site needs: `[{ json }, …]`, or a list of such lists
// if the node has several outputs.

/** The value of `$json` in expressions. */
export type PinnedItem = Readonly<Record<string, unknown>>;

/** A list of items for each output of the node. */
export type PinnedOutputs = readonly (readonly PinnedItem[])[];

type Pinned = Pick<WorkflowGraph, 'pinData'>;

/** Also true for an empty list, which is used to test how a workflow continues if the node returns nothing. */
export const hasPin = ({ pinData }: Pinned, nodeName: string): boolean =>
  ownValue(pinData, nodeName) !== undefined;

export function pinnedOutputs(graph: Pinned, nodeName: string): PinnedOutputs | null {
  if (!hasPin(graph, nodeName)) return null;
  const pin = ownValue(graph.pinData, nodeName);
  if (!Array.isArray(pin)) return [[]];
  return pin.some(Array.isArray) ? pin.map(itemsOf) : [itemsOf(pin)];
}

/**
 * The pinned data of this page that contains only the first items of a node. The graph has no mark for that, because a
 * workflow would read the mark as an item.
 */
const cutPins = new WeakSet();

/** Whether the pinned data contains only the first items of the node, as far as this page knows. */
export function isPinCut({ pinData }: Pinned, nodeName: string): boolean {
  const pin = ownValue(pinData, nodeName);
  return Array.isArray(pin) && (cutPins.has(pin) || pin.flat().some(isCutMark));
}

/** The items of all outputs. */
export const pinnedItems = (graph: Pinned, nodeName: string): PinnedItem[] | null =>
  pinnedOutputs(graph, nodeName)?.flat() ?? null;

export function withPin(
  graph: WorkflowGraph,
  nodeName: string,
  itemLists: readonly (readonly unknown[])[],
  isCut = false,
): WorkflowGraph {
  const stored = itemLists.map((items) => items.map((json) => ({ json })));
  const pin = stored.length > 1 ? stored : (stored[0] ?? []);
  if (isCut) cutPins.add(pin);
  return { ...graph, pinData: { ...graph.pinData, [nodeName]: pin } };
}

export function withoutPin(graph: WorkflowGraph, nodeName: string): WorkflowGraph {
  if (!hasPin(graph, nodeName)) return graph;
  return { ...graph, pinData: pinsOfOtherNodes(graph.pinData, nodeName) };
}

export const pinsOfOtherNodes = (pinData: WorkflowGraph['pinData'], nodeName: string) =>
  Object.fromEntries(Object.entries(pinData ?? {}).filter(([name]) => name !== nodeName));

/** The item lists after the items of one output were edited. */
export const editedPin = <Item>(
  itemLists: readonly (readonly Item[])[],
  output: number,
  items: readonly Item[],
): (readonly Item[])[] =>
  Array.from({ length: Math.max(itemLists.length, output + 1) }, (_, at) =>
    at === output ? items : (itemLists[at] ?? []),
  );

const itemsOf = (list: unknown): PinnedItem[] =>
  Array.isArray(list) ? list.map(itemOf).filter((item) => item !== null) : [];

/** The site may end a list that it has cut off with a mark. It is not an item, because its `json` is not an object. */
const isCutMark = (held: unknown): boolean =>
  isPlainRecord(held) && Object.hasOwn(held, 'json') && !isPlainRecord(held.json);

/** Files of other programs may also contain items without `json` around them. */
function itemOf(held: unknown): PinnedItem | null {
  if (!isPlainRecord(held) || isCutMark(held)) return null;
  return isPlainRecord(held.json) ? held.json : held;
}
