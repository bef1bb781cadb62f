/*
 * Runs the hooks that read node output inside a mounted component and checks what they return
 * while the test answers their requests by hand. A test waits until a request has been sent,
 * answers it by its position in the order of sending, then polls the newest result of the hook.
 * Those positions follow from the order in which the hooks are called and from which reads depend
 * on earlier answers, so a change to either shifts the indexes used here.
 */
import { inputChoices } from '@velmora/core/workflow/node-data/input-choices';
import { headerId } from '@velmora/core/workflow/node-data/schema-rows';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { handHttp } from '@velmora/test-kit/hand-http';
import { runTurn } from '@velmora/test-kit/workflow/run-records';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { HttpClientContext } from '../../http/http-client-context';
import { createAncestorSchemas, useAncestorReads } from './ancestor-schemas';
import { createLinkedTurns, useLinkedTurns, type LinkedTurnsView } from './linked-turns';

/** Runs a hook. The test responds to its requests. */
async function openHook<Value>(useValue: () => Value) {
  const { http, requests } = handHttp();
  // Starts without `now`, so the poll below can tell that the first render has happened. Each
  // render replaces `now`, so read `seen.now` afresh instead of keeping it in a variable.
  const seen = {} as { now: Value };
  function Host() {
    seen.now = useValue();
    return null;
  }
  await openApp({
    app: (
      <HttpClientContext value={http}>
        <Host />
      </HttpClientContext>
    ),
  });
  await expect.poll(() => 'now' in seen).toBe(true);
  // Keeps what follows the last `node_name=` or `api` in each path: the bare node name for a read
  // of a node's newest output, and a path containing the pass id for a read of one pass.
  const asked = () =>
    requests.calls.map(({ args }) => decodeURIComponent(args[0].split(/node_name=|api/).at(-1)!));
  return { seen, requests, asked };
}

/**
 * Passes are numbered from 1, oldest first, so two passes of 取資料 get the ids 取資料-1 and 取資料-2. Only
 * output 0 has an item; the loop test relies on output 1 being empty.
 */
const output = (name: string, turnCount: number) => ({
  data: {
    run_id: 'r',
    turns: Array.from({ length: turnCount }, (_, at) => ({ id: `${name}-${at + 1}` })),
    lines: [[{ of: `${name} ${turnCount}` }]],
  },
});

it('changes the pass of both panes together, if both nodes have it', async () => {
  const turns = createLinkedTurns();
  const { seen, requests, asked } = await openHook(() => useLinkedTurns(turns, 'w', '寄信', '取資料', [0]));
  const shown = ({ input, output: out }: LinkedTurnsView) => [
    input.picked,
    out.picked,
    out.itemLists[0]?.[0],
  ];

  // The input pane's hook runs first, so request 0 is for 取資料 and request 1 for 寄信.
  await expect.poll(asked).toEqual(['取資料', '寄信']);
  await requests.at(0).answer(output('取資料', 2));
  await requests.at(1).answer(output('寄信', 3));
  await expect.poll(() => shown(seen.now)).toEqual(['2', '3', { of: '寄信 3' }]);
  // Two more reads follow, one for the newest pass of each node.
  await expect.poll(asked).toHaveLength(4);

  seen.now.pickOutput('1');
  await expect.poll(asked).toHaveLength(6);
  // Both panes now read their pass 1, so the request is found by its id, 寄信-1, and not by its
  // position. The path is still percent-encoded here.
  const older = requests.calls.find(({ args }) => args[0].includes('%E5%AF%84%E4%BF%A1-1'))!;
  await older.answer({ data: { ...runTurn('寄信', 'success'), output_items: [{ json: { of: '第一次' } }] } });
  // The input pane moves to pass 1 although its own read of that pass is never answered.
  await expect.poll(() => shown(seen.now)).toEqual(['1', '1', { of: '第一次' }]);

  // The other node has only two passes.
  seen.now.pickOutput('3');
  // 取資料 has no pass 3, so its pane stays at 1 while the other moves.
  await expect.poll(() => shown(seen.now).slice(0, 2)).toEqual(['1', '3']);
  seen.now.setLinked(false);
  // `pickInput` uses the `linked` of the render that created it, so the new render must be awaited
  // before picking.
  await expect.poll(() => seen.now.linked).toBe(false);
  seen.now.pickInput('2');
  // 寄信 does have a pass 2, so its pane would have left 3 if the link were still on.
  await expect.poll(() => shown(seen.now).slice(0, 2)).toEqual(['2', '3']);
});

it('shows the items at once, and learns from the pass itself whether the site has stored all of them', async () => {
  const turns = createLinkedTurns();
  // The empty input node is not read, which leaves 寄信 as the first and only request at the start.
  const { seen, requests, asked } = await openHook(() => useLinkedTurns(turns, 'w', '寄信', '', []));
  await expect.poll(asked).toHaveLength(1);
  await requests.at(0).answer(output('寄信', 1));
  await expect.poll(asked).toHaveLength(2);
  const items = { itemLists: [[{ of: '寄信 1' }]], loading: false, note: '' };
  // The read of the pass is still open here. `loading` is false all the same, because that read
  // counts only when an older pass is shown.
  expect(seen.now.output).toMatchObject({ ...items, mayBeTruncated: true });
  expect(asked()[1]).toContain('寄信-1');
  await requests.at(1).answer({ data: { ...runTurn('寄信', 'success'), is_truncated: true } });
  await expect
    .poll(() => seen.now.output)
    .toMatchObject({ ...items, truncated: true, mayBeTruncated: false });
});

it('reports that a node could not be read, and does not say that it has never run', async () => {
  const turns = createLinkedTurns();
  const { seen, requests } = await openHook(() => useLinkedTurns(turns, 'w', '寄信', '', []));
  await expect.poll(() => requests.calls).toHaveLength(1);
  expect(seen.now.output.loading).toBe(true);
  await requests.at(0).fail();
  await expect
    .poll(() => seen.now.output)
    .toMatchObject({ note: '讀不到這個節點的資料。', loading: false, itemLists: [[]] });
});

it('reads an earlier node once it is expanded, but never one with pinned data', async () => {
  const names = ['開始', '釘住', '取資料', '寄信'];
  // Links the nodes in a chain, 開始 to 釘住 to 取資料 to 寄信. The nearest to the open node 寄信 is 取資料,
  // which the store therefore expands at first.
  const choices = inputChoices(
    {
      nodes: names.map((name) => ({ id: name, name, type: 't', position: [0, 0] })),
      connections: Object.fromEntries(
        names
          .slice(0, -1)
          .map((name, at) => [name, { main: [[{ node: names[at + 1]!, type: 'main', index: 0 }]] }]),
      ),
    },
    '寄信',
    { inputNames: [], iconOf: () => '' },
  );
  const store = createAncestorSchemas(choices);
  const control = {} as { show(showing: boolean): void };
  const { seen, requests, asked } = await openHook(() => {
    const [showing, show] = useState(false);
    // Hands the setter out of the component, so the test can make the view visible later.
    control.show = show;
    return useAncestorReads(store, {
      workflowId: 'w',
      choices,
      showing,
      isPinned: (name) => name === '釘住',
      nameOnSite: (name) => name,
    });
  });

  // 取資料 is already expanded, but nothing is read while the view is hidden.
  expect(asked()).toEqual([]);
  control.show(true);
  await expect.poll(asked).toEqual(['取資料']);
  await requests.at(0).answer(output('取資料', 1));
  await expect.poll(() => seen.now.get('取資料')?.output?.lines).toEqual([[{ of: '取資料 1' }]]);

  // 開始 is expanded, collapsed and expanded again, yet is read once, because `asked` is a set that
  // keeps names after a collapse. 釘住 enters the set too, but is filtered out before reading.
  for (const name of ['釘住', '開始', '開始', '開始']) store.getState().toggle(headerId(name));
  await expect.poll(asked).toEqual(['取資料', '開始']);
  await requests.at(1).fail();
  await expect.poll(() => seen.now.get('開始')).toEqual({ output: undefined, failed: true });
  expect([...seen.now.keys()]).toEqual(['取資料', '開始']);
});

it('for the nodes inside a loop, shows the last batch and not the last pass, in which they get nothing', async () => {
  const end = (node: string) => [{ node, type: 'main', index: 0 }];
  // Output 0 of 迴圈 leads nowhere. Output 1 leads to 寄信, which leads back to 迴圈.
  const graph = {
    nodes: ['迴圈', '寄信'].map((name) => ({
      id: name,
      name,
      type: 't',
      position: [0, 0] as [number, number],
    })),
    connections: { 迴圈: { main: [[], end('寄信')] }, 寄信: { main: [end('迴圈')] } },
  };
  const choices = inputChoices(graph, '寄信', { inputNames: [], iconOf: () => '' });
  const [turns, schemas] = [createLinkedTurns(), createAncestorSchemas(choices)];
  const { seen, requests, asked } = await openHook(() => ({
    turns: useLinkedTurns(turns, 'w', '', '迴圈', [1]),
    reads: useAncestorReads(schemas, {
      workflowId: 'w',
      choices,
      showing: true,
      isPinned: () => false,
      nameOnSite: (name) => name,
    }),
  }));

  // Both hooks read 迴圈 under the same query key, so they share one request.
  await expect.poll(asked).toEqual(['迴圈']);
  await requests.at(0).answer(output('迴圈', 3));
  await expect.poll(asked).toHaveLength(2);
  // Pass 3 has nothing in output 1, so the earlier passes are searched from the newest back,
  // starting with 2.
  expect(asked()[1]).toContain('迴圈-2');
  // Until that search ends, the output is withheld, so the empty last pass is not shown as the
  // result.
  expect(seen.now.reads.get('迴圈')).toEqual({ output: undefined, failed: false });
  // `line` is the index of the output. It matches the 1 that leads to 寄信, so the search stops here
  // and pass 1 is not read.
  const batch = { json: { 品名: '茶' }, line: 1 };
  await requests
    .at(1)
    .answer({ data: { ...runTurn('迴圈', 'success'), id: '迴圈-2', output_items: [batch] } });
  await expect
    .poll(() => seen.now.turns.input)
    .toMatchObject({ picked: '2', itemLists: [[], [{ 品名: '茶' }]] });
  expect(seen.now.reads.get('迴圈')?.output?.lines).toEqual([[], [{ 品名: '茶' }]]);
  // The row found by the search also serves as the shown pass, so it is not requested a second
  // time.
  expect(asked()).toHaveLength(2);
});
