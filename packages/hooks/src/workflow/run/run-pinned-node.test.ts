import { expect, it } from 'vitest';
import { createStore } from 'zustand/vanilla';
import type { NodeRunState } from './node-run';
import { PIN_NOT_REPLACED, runPinnedNode } from './run-pinned-node';

it('pins the output of a run under the saved node name, unless the run failed or the output is too large', async () => {
  const pinned: unknown[] = [];
  const run = async (cover: boolean, lines: unknown[][] | null, truncated = false) => {
    const nodeRun = createStore(
      () =>
        ({
          error: '',
          run: async () => lines && { workflowId: 'w', nodeName: '新名字', lines, truncated },
        }) as NodeRunState,
    );
    await runPinnedNode(
      nodeRun,
      { pin: (name, held) => pinned.push([name, held]), isPinned: () => true, isCut: () => false },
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
