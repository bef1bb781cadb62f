/*
 * Checks how a stored graph becomes what the canvas shows, including graphs with missing ids,
 * broken connections or repeated names. Cards and edges are built from a graph, and fresh cards
 * are then matched by id with the shown ones, so ids must stay the same between calls. Further
 * cases cover reading a graph, the geometry of the canvas and the colours of a run. Several cases
 * share one connected graph and compare by identity, so its nodes must not be replaced.
 */
import { describe, expect, it } from 'vitest';
import type { NodeType } from '../node-form/node-type';
import type { RunNodeStatus } from '../run/run-node-status';
import { sameCard, showNodes, toCanvasEdges, toCanvasNodes } from './canvas-cards';
import { readHandle } from './canvas-handles';
import { toCanvasPoint } from './canvas-view';
import { makeNodeId } from './node-ids';
import { connectionRunStateOf, nodeRunData } from './node-run-state';
import { isWorkflowGraph, readGraph, withOwnNames } from './read-graph';
import { noteSize, resizedNote } from './sticky-notes';
import { snap, type WorkflowGraph } from './workflow-graph';

const parsed = (value: object) => JSON.parse(JSON.stringify(value)) as WorkflowGraph;
const node = (name: string, more: object = {}) => ({
  id: `id-${name}`,
  name,
  type: 'code',
  position: [0, 16],
  ...more,
});

/**
 * B leads to a missing node, and a missing node leads to A. Neither may become an edge. The two
 * connections from A differ just in their input.
 */
const connected = parsed({
  nodes: [node('A'), node('B'), node('便利貼', { type: 'stickyNote', parameters: { locked: true } })],
  connections: {
    A: {
      main: [
        null,
        [
          { node: 'B', type: 'main', index: 0 },
          { node: 'B', type: 'main', index: 1 },
        ],
      ],
    },
    B: { main: [[{ node: '不存在', type: 'main', index: 0 }]] },
    不存在: { main: [[{ node: 'A', type: 'main', index: 0 }]] },
  },
  pinData: { A: [] },
});

const typeOf = (name: string) =>
  name === 'code' ? ({ name, group: 'trigger' } as Partial<NodeType> as NodeType) : undefined;

describe('the cards and connections of a graph', () => {
  it('gives each node a card, and leaves out connections to missing nodes', () => {
    // Without a lookup no type is known, but the note is still recognised by its type name.
    expect(toCanvasNodes(connected).map(({ type }) => type)).toEqual(['unknown', 'unknown', 'sticky']);

    const [card, , note] = toCanvasNodes(connected, typeOf);
    expect(card).toMatchObject({
      id: 'id-A',
      type: 'trigger',
      position: { x: 0, y: 16 },
      data: { pinned: [] },
    });
    expect(card?.data.node).toBe(connected.nodes[0]);
    expect(card).not.toHaveProperty('draggable');
    expect(note).toMatchObject({ zIndex: 0, draggable: false });

    expect(toCanvasEdges(connected).map(({ id }) => id)).toEqual([
      '[id-A/outputs/main/1][id-B/inputs/main/0]',
      '[id-A/outputs/main/1][id-B/inputs/main/1]',
    ]);
  });

  it('shows graphs that were written by hand', () => {
    const graph = parsed({
      nodes: [
        { name: 'constructor', type: 'constructor' },
        node('__proto__', { id: 'same' }),
        node('C', { id: 'same' }),
      ],
      connections: {
        C: {
          main: [[{ node: 'constructor', index: 0 }, { node: 'constructor', index: 0 }, null, 'x'], 3],
          ai: null,
        },
        constructor: null,
      },
      pinData: [],
    });
    // The first node has no id, and the other two share one. `showNodes` finds the old card by its
    // id, so a second call with other ids would lose the selection and the size.
    const ids = toCanvasNodes(graph, typeOf).map(({ id }) => id);
    expect(new Set(ids).size).toBe(3);
    expect(toCanvasNodes(graph, typeOf).map(({ id }) => id)).toEqual(ids);
    // `pinData` is a list here, and lists inherit a `constructor`. Only own values count, so this
    // node is not pinned.
    expect(toCanvasNodes(graph)[0]).toMatchObject({ position: { x: 0, y: 0 }, data: { pinned: undefined } });
    // Two equal ends give the same edge id and so a single edge. The null, the text and the number
    // beside them are skipped.
    expect(toCanvasEdges(graph)).toHaveLength(1);
    expect(toCanvasEdges({ nodes: [] })).toEqual([]);
  });

  it('an unchanged card stays the same object, and a changed one keeps its selection and its measured size', () => {
    const shown = toCanvasNodes(connected).map((card) => ({
      ...card,
      selected: true,
      measured: { width: 96 },
    }));
    const moved = {
      ...connected,
      nodes: connected.nodes.with(2, { ...connected.nodes[2]!, parameters: {} }),
    };
    const now = showNodes(shown, toCanvasNodes(moved));
    expect([now[0] === shown[0], now[1] === shown[1]]).toEqual([true, true]);
    // The note is no longer locked, so the false of the old card must not survive next to the kept
    // selection and size.
    expect(now[2]).toMatchObject({ selected: true, measured: { width: 96 }, draggable: undefined });
    expect(sameCard(shown[2]!, now[2]!)).toBe(false);
  });
});

describe('a graph from the site', () => {
  it('converts the input index of every connection to a number, and returns the same object if nothing must be changed', () => {
    const ends = [{ node: 'B', index: '1' }, { node: 'B' }, { node: 'B', index: 2, label: 'x' }];
    const graph = parsed({
      nodes: [node('A'), node('B')],
      connections: { A: { main: [null, ends] } },
      by: 'hand',
    });
    expect(readGraph(graph)).toEqual({
      ...graph,
      connections: {
        A: {
          main: [
            null,
            [
              { node: 'B', index: 1 },
              { node: 'B', index: 0 },
              { node: 'B', index: 2, label: 'x' },
            ],
          ],
        },
      },
    });
    expect(readGraph(connected)).toBe(connected);
  });

  it('gives nodes with the same name different names', () => {
    // A 2 is taken by the second node, so the first becomes A 3 and the third A 4. The last one
    // keeps its name.
    const names = withOwnNames(parsed({ nodes: [node('A'), node('A 2'), node('A'), node('A')] })).nodes;
    expect(names.map(({ name }) => name)).toEqual(['A 3', 'A 2', 'A 4', 'A']);
    expect(withOwnNames(connected)).toBe(connected);
  });

  // An empty list or null is accepted in place of a record, but `nodes` must be a list of nodes
  // with names.
  it.each([
    [{ nodes: [] }, true],
    [{ nodes: [node('A')], connections: [], pinData: null }, true],
    [{ nodes: {} }, false],
    [{ nodes: [node('')] }, false],
    [{ nodes: [null] }, false],
    [{ nodes: [], connections: 'A' }, false],
    [[], false],
  ])('whether %j is a graph: %s', (value, isGraph) => {
    expect(isWorkflowGraph(value)).toBe(isGraph);
  });
});

// In the last row the empty type becomes "main", and "x" is not a number, so the index is 0.
it.each([
  [null, { mode: 'outputs', type: 'main', index: 0 }],
  ['inputs/main/2', { mode: 'inputs', type: 'main', index: 2 }],
  ['inputs//x', { mode: 'inputs', type: 'main', index: 0 }],
])('reads the handle %s', (handle, expected) => {
  expect(readHandle(handle)).toEqual(expected);
});

it('snaps to the grid, sizes notes, and converts window coordinates to canvas coordinates', () => {
  // A value halfway between two grid lines goes up, so 8 becomes 16 but -8 becomes 0.
  expect([8, 7.9, -8, -8.1].map(snap)).toEqual([16, 0, 0, -16]);
  expect(noteSize({ width: '300', height: 0 })).toEqual({ width: 300, height: 160 });
  expect(noteSize({ width: 50, height: 'x' })).toEqual({ width: 120, height: 160 });
  // The width is 240 + 10.5 = 250.5, rounded to 251. The height would be negative and stops at 80.
  expect(resizedNote({ width: 240, height: 160 }, { x: 10.5, y: -500 })).toEqual({ width: 251, height: 80 });
  const canvas = { left: 300, top: 80 };
  // The place of the canvas in the window and its shift are subtracted before the zoom is divided
  // out: (500 - 300 - 100) / 2 = 50 and (180 - 80 - 0) / 2 = 50.
  expect(toCanvasPoint({ x: 500, y: 180 }, { x: 100, y: 0, zoom: 2 }, canvas)).toEqual({ x: 50, y: 50 });
});

it('the ids of new nodes contain a number that increases if the browser cannot create random ids', () => {
  expect(makeNodeId({})).toMatch(/^node-\d+-\d+$/);
  expect(makeNodeId({})).not.toBe(makeNodeId({}));
});

describe('the colours of a run', () => {
  const state = (...turns: RunNodeStatus[]) => ({ turns, itemCount: 3 });

  // In the first row the success of the first turn counts, although the last turn failed. A target
  // that was skipped or has no run data leaves the connection without a colour.
  it.each([
    [state('success', 'failed'), state('running'), 'success'],
    [state('success', 'running'), state('skipped', 'failed'), 'success'],
    [state('failed'), state('success'), 'failed'],
    [state('success'), state('skipped'), undefined],
    [state('success'), undefined, undefined],
    [state('failed', 'success'), undefined, undefined],
    [undefined, state('success'), undefined],
  ])('the colour of a connection from %j to %j is %s', (sent, got, colour) => {
    expect(connectionRunStateOf(sent, got)).toBe(colour);
  });

  it('if a node has run several times, its card shows the state of the last time', () => {
    expect(nodeRunData(state('success', 'running'))).toEqual({
      state: 'running',
      itemCount: 3,
      turnCount: 2,
    });
    // Without a turn there is no state, and the item count of 3 is left out too.
    expect([nodeRunData(state()), nodeRunData(null)]).toEqual([{}, {}]);
  });
});
