/*
 * Drives the undo history through a real graph store, where moving a single node makes the steps.
 * `steps` gives the lengths of `past` and `future`, and `place` the x position that the graph now
 * has.
 */
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { expect, it } from 'vitest';
import { createCanvasHistory } from './canvas-history';
import { createGraphStore } from './graph-store';

const shop: WorkflowGraph = { nodes: [{ id: 'a', name: '寄信', type: 'mail', position: [0, 0] }] };

function openHistory() {
  const store = createGraphStore({ typeOf: () => undefined });
  store.getState().setGraph(shop, 'shop');
  const history = createCanvasHistory(store);
  const stop = history.getState().start();
  const moveTo = (x: number) => store.getState().move('寄信', [x, 0]);
  const place = () => store.getState().graph.nodes[0]?.position[0];
  const steps = () => [history.getState().past.length, history.getState().future.length];
  return { store, history, stop, moveTo, place, steps };
}

it('undoes and redoes steps, back to the saved graph', () => {
  const { store, history, moveTo, place, steps } = openHistory();
  // Four moves make three steps: 34 snaps back to 32, so the graph keeps the same content and
  // nothing is recorded.
  for (const x of [16, 32, 34, 48]) moveTo(x);
  expect(steps()).toEqual([3, 0]);

  history.getState().undo();
  expect([place(), ...steps()]).toEqual([32, 2, 1]);
  history.getState().redo();
  expect([place(), ...steps()]).toEqual([48, 3, 0]);
  // Only three steps exist, so the fourth undo finds `past` empty and does nothing.
  for (let press = 0; press < 4; press += 1) history.getState().undo();
  expect([place(), ...steps()]).toEqual([0, 0, 3]);
  expect(store.getState().isDirty).toBe(false);

  moveTo(96);
  expect(steps()).toEqual([1, 0]);
});

it('keeps only the newest steps, and only of this workflow', () => {
  const { store, history, stop, moveTo, place, steps } = openHistory();
  // The 51 moves would need 51 steps, but 50 are kept. The graph at 0 is dropped, so undo ends at
  // 16.
  for (let step = 1; step <= 51; step += 1) moveTo(step * 16);
  for (let press = 0; press < 60; press += 1) history.getState().undo();
  expect([place(), ...steps()]).toEqual([16, 0, 50]);

  store.getState().setGraph(shop, 'copy');
  expect(steps()).toEqual([0, 0]);
  moveTo(16);
  stop();
  moveTo(32);
  expect(steps()).toEqual([1, 0]);
  // The move to 32 went unrecorded, so starting again finds another graph than the last one seen
  // and clears the old step. The second call stops the recording at once.
  history.getState().start()();
  expect(steps()).toEqual([0, 0]);
});
