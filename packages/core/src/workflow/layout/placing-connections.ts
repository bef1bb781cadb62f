import type { NodeConnection } from '../graph/graph-connections';

/**
 * A connection needs a place in each column that it crosses. With thousands of places, the calculation takes seconds.
 */
const MOST_PASSED = 300;

/** The search for the shortest connections takes minutes with thousands of them. */
const MOST_SEARCHED = 400;

/**
 * The connections that are used for arranging the cards. If there are too many, only those to the next column are used.
 * They are enough to determine the column of each card, so no search is needed.
 */
export function placingConnections(
  connections: readonly NodeConnection[],
  names: Iterable<string>,
): { placing: readonly NodeConnection[]; needsSearch: boolean } {
  const columns = columnsOf(connections, names);
  const widthOf = ({ from, to }: NodeConnection) => columns.get(to)! - columns.get(from)!;
  const passed = connections.reduce(
    (sum, connection) => sum + Math.max(0, Math.abs(widthOf(connection)) - 1),
    0,
  );
  if (passed <= MOST_PASSED && connections.length <= MOST_SEARCHED)
    return { placing: connections, needsSearch: true };
  return { placing: connections.filter((connection) => widthOf(connection) === 1), needsSearch: false };
}

/**
 * Each card is one column after the last card that is connected to it. A loop begins at the card that comes first in
 * the list.
 */
function columnsOf(
  connections: readonly NodeConnection[],
  names: Iterable<string>,
): ReadonlyMap<string, number> {
  const waitsFor = new Map([...names].map((name) => [name, 0]));
  const next = new Map<string, string[]>();
  for (const { from, to } of connections) {
    waitsFor.set(to, waitsFor.get(to)! + 1);
    const after = next.get(from);
    if (after) after.push(to);
    else next.set(from, [to]);
  }
  const columns = new Map([...waitsFor.keys()].map((name) => [name, 0]));
  const ready = [...waitsFor].filter(([, count]) => count === 0).map(([name]) => name);
  const placed = new Set<string>();
  for (const first of [...ready, ...waitsFor.keys()]) {
    const queue = [first];
    for (let at = 0; at < queue.length; at += 1) {
      const name = queue[at]!;
      if (placed.has(name)) continue;
      placed.add(name);
      for (const to of next.get(name) ?? []) {
        if (placed.has(to)) continue;
        columns.set(to, Math.max(columns.get(to)!, columns.get(name)! + 1));
        waitsFor.set(to, waitsFor.get(to)! - 1);
        if (waitsFor.get(to) === 0) queue.push(to);
      }
    }
  }
  return columns;
}
