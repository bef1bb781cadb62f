import { isPlainRecord } from '../../is-plain-record';
import { ownValue } from '../../own-value';
import type { WorkflowGraph } from '../graph/workflow-graph';

// The graph holds the pin of a node as the site's engine reads it: `[{ json }, …]`, or with several output lines one
// such list for each.

/** What Expressions read as `$json`. */
export type PinnedItem = Readonly<Record<string, unknown>>;

/** One list of items for each output line of the node. */
export type PinnedLines = readonly (readonly PinnedItem[])[];

type Pinned = Pick<WorkflowGraph, 'pinData'>;

/** An empty pin is one too: it shows how a workflow goes on when the node gives nothing out. */
export const hasPin = ({ pinData }: Pinned, nodeName: string): boolean =>
  ownValue(pinData, nodeName) !== undefined;

export function pinnedLines(graph: Pinned, nodeName: string): PinnedLines | null {
  if (!hasPin(graph, nodeName)) return null;
  const pin = ownValue(graph.pinData, nodeName);
  if (!Array.isArray(pin)) return [[]];
  return pin.some(Array.isArray) ? pin.map(itemsOf) : [itemsOf(pin)];
}

/** The items of all lines. */
export const pinnedItems = (graph: Pinned, nodeName: string): PinnedItem[] | null =>
  pinnedLines(graph, nodeName)?.flat() ?? null;

export function withPin(
  graph: WorkflowGraph,
  nodeName: string,
  lines: readonly (readonly unknown[])[],
): WorkflowGraph {
  const stored = lines.map((line) => line.map((json) => ({ json })));
  const pin = stored.length > 1 ? stored : (stored[0] ?? []);
  return { ...graph, pinData: { ...graph.pinData, [nodeName]: pin } };
}

export function withoutPin(graph: WorkflowGraph, nodeName: string): WorkflowGraph {
  if (!hasPin(graph, nodeName)) return graph;
  const others = Object.entries(graph.pinData ?? {}).filter(([name]) => name !== nodeName);
  return { ...graph, pinData: Object.fromEntries(others) };
}

/** The lines on screen after `items` were typed in place of one of them. */
export const editedPin = <Item>(
  lines: readonly (readonly Item[])[],
  line: number,
  items: readonly Item[],
): (readonly Item[])[] =>
  Array.from({ length: Math.max(lines.length, line + 1) }, (_, at) =>
    at === line ? items : (lines[at] ?? []),
  );

const itemsOf = (line: unknown): PinnedItem[] =>
  Array.isArray(line) ? line.map(itemOf).filter((item) => item !== null) : [];

/**
 * Files of other programs also hold bare items, without `json` around them. An entry whose `json` is no map is the mark
 * that the site leaves where it cut a long list.
 */
function itemOf(held: unknown): PinnedItem | null {
  if (!isPlainRecord(held)) return null;
  if (!Object.hasOwn(held, 'json')) return held;
  return isPlainRecord(held.json) ? held.json : null;
}
