/*
 * Takes one node through pinning, renaming and removal on a real graph store. Pins are looked up
 * by name in the store's current graph, so the expectations also cover the graph edits behind
 * them.
 */
import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import { expect, it } from 'vitest';
import { createGraphStore } from './graph-store';
import { createPinnedData } from './pinned-data';

it('pins the items of a node, which are kept when it is renamed and deleted together with it', () => {
  const node: GraphNode = { id: 'a', name: '取資料', type: 'code', position: [0, 0] };
  const store = createGraphStore({ initial: { nodes: [node] }, typeOf: () => undefined });
  const pins = createPinnedData(store);
  const saved = store.getState().graph;
  // The node has no pin yet, so this must not produce an edited graph: `toBe` compares identity,
  // and even an equal copy would fail.
  pins.unpin('取資料');
  expect(store.getState().graph).toBe(saved);

  pins.pin('取資料', [[{ id: 1 }], []]);
  expect(store.getState().isDirty).toBe(true);
  store.getState().rename('取資料', '取訂單');
  expect([pins.outputsFor('取資料'), pins.outputsFor('取訂單')]).toEqual([null, [[{ id: 1 }], []]]);
  expect([pins.itemsFor('取訂單'), pins.isPinned('取訂單')]).toEqual([[{ id: 1 }], true]);

  store.getState().remove(['取訂單']);
  expect(pins.isPinned('取訂單')).toBe(false);
});
