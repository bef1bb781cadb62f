/*
 * Checks how the graph store derives cards, edges and the dirty mark from a graph. The tests
 * compare object identity where unchanged parts must be kept, and load graphs as parsed JSON where
 * input may be irregular. Type lookups are passed in, so a test can start without types and supply
 * them later.
 */
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { expect, it, vi } from 'vitest';
import { createGraphStore } from './graph-store';

const node = (name: string, more: Partial<GraphNode> = {}): GraphNode => ({
  id: `id-${name}`,
  name,
  type: 'code',
  position: [0, 0],
  ...more,
});

const end = (name: string) => ({ node: name, type: 'main', index: 0 });

/**
 * A function rather than a constant, so each call builds new objects and no test shares nodes with
 * another.
 */
const shop = (): WorkflowGraph => ({
  nodes: [node('取資料'), node('寄信', { parameters: { code: "$('取資料')" } }), node('記錄')],
  connections: { 取資料: { main: [[end('寄信'), end('記錄')]] } },
});

it('reports each change once, and only replaces the cards that have changed', () => {
  const store = createGraphStore({ initial: shop(), typeOf: () => undefined });
  const listener = vi.fn();
  store.subscribe(listener);
  const before = store.getState();

  // Positions snap to steps of 16. 40 lies halfway between 32 and 48 and goes up to 48.
  before.move('記錄', [40, 0]);
  const moved = store.getState();
  expect(listener).toHaveBeenCalledExactlyOnceWith(moved, before);
  expect(moved).toMatchObject({ isDirty: true, nodes: [{}, {}, { position: { x: 48, y: 0 } }] });
  expect(moved.edges).toBe(before.edges);
  expect(moved.nodes[0]?.data.node).toBe(before.nodes[0]?.data.node);

  // `before` is an old snapshot, but its actions work on the current state of the store.
  before.disconnect({ from: '取資料', fromOutput: 0, to: '記錄', toInput: 0 });
  expect(store.getState().edges).toEqual([before.edges[0]]);
  expect(store.getState().edges[0]).toBe(before.edges[0]);

  // Putting the first graph back clears the mark, so `isDirty` depends on the difference from the
  // saved graph and not on whether an edit took place.
  before.edit(before.graph);
  expect(store.getState().isDirty).toBe(false);
});

it('renames a node in the code of other nodes once their type is known, also in that of an imported node', () => {
  const types = new Map<string, NodeType>();
  const imported = node('匯入的', { parameters: { jsCode: "$('取資料')" } });
  const initial = { ...shop(), nodes: [...shop().nodes, imported] };
  const store = createGraphStore({ initial, typeOf: (name) => types.get(name) });
  // The type becomes known only after the store was created, so `redraw` has to be called for the
  // cards to follow. `n8nKeys` gives the second key under which the imported node holds its code.
  types.set('code', {
    name: 'code',
    group: 'core',
    fields: [{ key: 'code', n8nKeys: ['jsCode'], wholeTextNamesNodes: true }],
  } as unknown as NodeType);
  store.getState().redraw();
  expect(store.getState().nodes[0]).toMatchObject({ type: 'node' });

  // 記錄 is already taken, so the store picks a free name and returns it. References in code must
  // use this final name, not the requested one.
  expect(store.getState().rename('取資料', '記錄')).toBe('記錄 2');
  const { nodes } = store.getState().graph;
  expect(nodes[1]?.parameters).toEqual({ code: "$('記錄 2')" });
  expect(nodes[3]?.parameters).toEqual({ jsCode: "$('記錄 2')" });
});

it('a loaded graph counts as saved, unless it had to be repaired', () => {
  const store = createGraphStore({ typeOf: () => undefined });
  const load = (graph: object) => {
    store.getState().setGraph(JSON.parse(JSON.stringify(graph)) as WorkflowGraph, 'w1');
    return store.getState();
  };
  const connection = (index: unknown) => ({ 取資料: { main: [[{ node: '寄信', index }]] } });

  // The index '1' is text, yet the edge gets the number 1 and the graph still counts as saved.
  // Keys the store doesn't know, such as `by`, are kept.
  expect(load({ ...shop(), connections: connection('1'), by: 'hand' })).toMatchObject({
    isDirty: false,
    loadCount: 1,
    loadedFor: 'w1',
    edges: [{ data: { toInput: 1 } }],
    graph: { by: 'hand' },
  });
  expect(load({ nodes: [{ ...node('取資料'), id: '' }] })).toMatchObject({ isDirty: true, loadCount: 2 });
  // Connections refer to nodes by name, so two nodes with one name can't stay as they are, and the
  // repaired graph differs from the saved one.
  expect(load({ nodes: [node('取資料'), node('取資料')] }).isDirty).toBe(true);
});

it('accepts a graph that is nested too deeply for JSON, and knows whether it was edited', () => {
  // Parsing copes with 20,000 levels, but `JSON.stringify` can run out of stack on them. The dirty
  // check must therefore still give the right answer when graphs can't be compared as text.
  const deep = JSON.parse('['.repeat(20_000) + ']'.repeat(20_000)) as unknown;
  const store = createGraphStore({ typeOf: () => undefined });
  store.getState().setGraph({ nodes: [node('取資料', { parameters: { deep } })] });
  expect(store.getState().isDirty).toBe(false);
  store.getState().move('取資料', [160, 0]);
  expect(store.getState().isDirty).toBe(true);
});
