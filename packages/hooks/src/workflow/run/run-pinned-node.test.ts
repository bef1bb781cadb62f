/*
 * Checks when `runPinnedNode` replaces pinned data and when it keeps it and sets an error instead.
 * The first test uses stubbed pins to look at failed, oversized and truncated output. The second
 * uses real pinned data on a graph store, since it depends on `watch` noticing a change made
 * during the run.
 */
import { expect, it } from 'vitest';
import { createStore } from 'zustand/vanilla';
import type { NodeRunState } from './node-run';
import { createGraphStore } from '../graph/graph-store';
import { createPinnedData } from '../graph/pinned-data';
import { PIN_CHANGED, PIN_NOT_REPLACED, runPinnedNode } from './run-pinned-node';

it('pins the output of a run under the saved node name, unless the run failed or the output is too large', async () => {
  const pinned: unknown[] = [];
  const run = async (cover: boolean, itemLists: unknown[][] | null, truncated = false) => {
    const nodeRun = createStore(
      () =>
        ({
          error: '',
          run: async () => itemLists && { workflowId: 'w', nodeName: '新名字', itemLists, truncated },
        }) as NodeRunState,
    );
    await runPinnedNode(
      nodeRun,
      {
        pin: (name, held) => pinned.push([name, held]),
        // Together with `isCut` below, this describes a complete existing pin, the case in which
        // truncated output must not replace it.
        isPinned: () => true,
        isCut: () => false,
        watch: () => () => true,
      },
      cover,
    );
    return nodeRun.getState().error;
  };
  expect([await run(false, [[1]]), await run(true, null), await run(true, [[{ a: 1 }], []])]).toEqual([
    '',
    '',
    '',
  ]);
  expect(pinned).toEqual([['新名字', [[{ a: 1 }], []]]]);
  expect(await run(true, [['x'.repeat(3_000_000)]])).toContain('資料太大');
  expect(await run(true, [[1]], true)).toBe(PIN_NOT_REPLACED);
  expect(pinned).toHaveLength(1);
});

it('keeps the pinned data that the person has typed during the run', async () => {
  const nodes = [{ id: 'n', name: '取資料', type: 'code', position: [0, 0] as const }];
  const pins = createPinnedData(createGraphStore({ initial: { nodes }, typeOf: () => undefined }));
  pins.pin('取資料', [[{ a: 1 }]]);
  const runTyping = async (typed: boolean) => {
    const nodeRun = createStore(
      () =>
        ({
          error: '',
          async run() {
            // Yields once so that `runPinnedNode` gets to call `watch` before the typing happens.
            // Without it, the typed pin would already be there when watching starts and would not
            // count as a change.
            await Promise.resolve();
            if (typed) pins.pin('取資料', [[{ a: 'typed' }]]);
            return { workflowId: 'w', nodeName: '取資料', itemLists: [[{ a: 2 }]], truncated: false };
          },
        }) as unknown as NodeRunState,
    );
    await runPinnedNode(nodeRun, pins, true);
    return [pins.itemsFor('取資料'), nodeRun.getState().error];
  };
  expect(await runTyping(false)).toEqual([[{ a: 2 }], '']);
  // The pin left by the previous call, `{ a: 2 }`, is replaced by the typed one, and the run's own
  // output is dropped.
  expect(await runTyping(true)).toEqual([[{ a: 'typed' }], PIN_CHANGED]);
});
