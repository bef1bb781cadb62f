import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import type { RunItem } from '@velmora/core/workflow/run/run-record';
import type { SandboxScope } from '../sandbox/create-sandbox';

/** An item on its way through a run. */
export interface EngineItem {
  json: unknown;
  binary?: Readonly<Record<string, unknown>> | undefined;
  /** The item from which a node made it. */
  from?: EngineItem | undefined;
}

/** One list of items for each output of a node, or for each of its inputs. */
export type ItemLists = readonly (readonly EngineItem[])[];

/** A node, and the index of an item among all that it gave out. */
export type ItemOrigin = readonly [nodeName: string, place: number];

/**
 * Returns a function that tells which of these outputs contains an item, and where. If none does, it looks for the item
 * from which that one was made, and so on.
 */
export function originsIn(
  outputs: ReadonlyMap<string, ItemLists>,
): (item: EngineItem | undefined) => ItemOrigin | undefined {
  const origins = new Map<EngineItem, ItemOrigin>();
  for (const [name, itemLists] of outputs) {
    itemLists.flat().forEach((item, place) => origins.set(item, [name, place]));
  }
  return (item) => {
    let found = item;
    while (found && !origins.has(found)) found = found.from;
    return found && origins.get(found);
  };
}

export const runItemsOf = (itemLists: ItemLists): RunItem[] =>
  itemLists.flatMap((items, line) =>
    items.map(({ json, binary }) => ({ json, line, ...(binary && { binary }) })),
  );

/** Returns the items that are pinned to a node. They are stored as one list, or as one list for each output. */
export function outputsOfPin(pin: unknown): ItemLists {
  const held: unknown[] = Array.isArray(pin) ? pin : [];
  const itemLists = held.some(Array.isArray) ? held : [held];
  return itemLists.map((list) => (Array.isArray(list) ? list.flatMap(itemOf) : []));
}

/** The code of a node and pinned data contain an item as `{ json: content }`, or only its content. */
export function itemOf(value: unknown): EngineItem[] {
  if (!isPlainRecord(value)) return [];
  if (!isPlainRecord(value.json)) return [{ json: value }];
  return [{ json: value.json, ...(isPlainRecord(value.binary) && { binary: value.binary }) }];
}

/** What the code of a node can read: its input, and what the other nodes gave out last. */
export function scopeOf(
  variables: SandboxScope['variables'],
  items: readonly EngineItem[],
  outputs: ReadonlyMap<string, ItemLists>,
): SandboxScope {
  const nodes = [...outputs].map(([name, itemLists]) => ({ name, items: itemLists.flat() }));
  const nodeAt = new Map(nodes.map(({ name }, at) => [name, at]));
  const originOf = originsIn(outputs);
  const placeOf = (item: EngineItem | undefined) => {
    const origin = originOf(item);
    return origin && ([nodeAt.get(origin[0])!, origin[1]] as const);
  };
  return {
    variables,
    items: items.map((item) => ({ json: item.json, binary: item.binary, from: placeOf(item) })),
    nodes: nodes.map(({ name, items: given }) => ({
      name,
      items: given.map(({ json, binary, from }) => ({ json, binary, from: placeOf(from) })),
    })),
  };
}
