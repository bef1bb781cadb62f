/*
 * Runs `runOverPin` against a stub store whose `run` resolves to the given lines or to null for a
 * run that broke, and records what reaches `pin`. Each call gets a new store, while `pinned` is
 * shared, so its length shows whether a later call added a pin.
 */
import { expect, it } from 'vitest';
import { createStore } from 'zustand/vanilla';
import type { NodeRunState } from './node-run';
import { runOverPin } from './run-over-pin';

it('pins what a run gave out under the saved name, unless it broke or is too large to be saved', async () => {
  const pinned: unknown[] = [];
  const run = async (cover: boolean, lines: unknown[][] | null) => {
    const nodeRun = createStore(
      () =>
        ({
          error: '',
          run: async () => lines && { workflowId: 'w', nodeName: '新名字', lines, truncated: false },
        }) as NodeRunState,
    );
    await runOverPin(nodeRun, { pin: (name, held) => pinned.push([name, held]) }, cover);
    return nodeRun.getState().error;
  };
  expect([await run(false, [[1]]), await run(true, null), await run(true, [[{ a: 1 }], []])]).toEqual([
    '',
    '',
    '',
  ]);
  expect(pinned).toEqual([['新名字', [[{ a: 1 }], []]]]);
  expect(await run(true, [['x'.repeat(3_000_000)]])).toContain('資料太大');
  expect(pinned).toHaveLength(1);
});
