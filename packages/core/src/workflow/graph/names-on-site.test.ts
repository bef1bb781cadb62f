/*
 * Checks the translation between the current names of nodes and those in the saved workflow, in
 * both directions.
 */
import { expect, test } from 'vitest';
import { namesOnSite } from './names-on-site';
import type { GraphNode } from './workflow-graph';

const node = (id: string, name: string): GraphNode => ({ id, name, type: 'set', position: [0, 0] });
const graphOf = (...names: [id: string, name: string][]) => ({ nodes: names.map((each) => node(...each)) });

test('requests use the names that the site knows, even if two nodes have exchanged their names', () => {
  const saved = graphOf(['a', '甲'], ['b', '乙'], ['c', '丙']);
  // Nodes a and b have exchanged names and c was renamed. The new node d uses 丙, which still
  // belongs to c in the saved graph, so its id stands in for it.
  const { nameOf, fieldsOf, pinsOf, messageOf } = namesOnSite(
    saved,
    graphOf(['a', '乙'], ['b', '甲'], ['c', '丁'], ['d', '丙']),
  );
  expect(['乙', '甲', '丁', '丙'].map(nameOf)).toEqual(['甲', '乙', '丙', 'd']);
  expect(
    fieldsOf({ to: "={{ $('乙').item.json.a + $node.甲.json.b }}", rows: [{ text: "$('乙')" }] }),
  ).toEqual({
    to: "={{ $('甲').item.json.a + $node.乙.json.b }}",
    rows: [{ text: "$('乙')" }],
  });
  expect(pinsOf({ 丁: [1], 乙: [2] })).toEqual({ 丙: [1], 甲: [2] });
  // Only quoted names are translated; the unquoted 甲 stays.
  expect(messageOf('節點「甲」在「乙」和「d」之前，甲還沒有資料。')).toBe(
    '節點「乙」在「甲」和「丙」之前，甲還沒有資料。',
  );

  const values = { to: "={{ $('甲').item }}" };
  const same = namesOnSite(saved, saved);
  expect([same.fieldsOf(values), namesOnSite(null, saved).nameOf('甲')]).toEqual([values, '甲']);
  // Without renamed nodes, the values are not even copied.
  expect(same.fieldsOf(values)).toBe(values);
});
