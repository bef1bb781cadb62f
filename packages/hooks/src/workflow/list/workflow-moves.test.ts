/*
 * Checks the variant of copying and deleting that reports failures through `showError`, again with
 * a site that the test answers by hand. Questions, navigations and error messages share one log,
 * so a single expectation shows both what happened and in which order. The copy tests also compare
 * the `client_key` of the sent requests, which shows whether two presses ask for the same copy.
 * Requests are answered between starting an action and awaiting it.
 */
import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { HttpError } from '@velmora/core/http/http-client';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import { handWorkflowSite } from '@velmora/test-kit/workflow/hand-workflow-site';
import { expect, it, onTestFinished } from 'vitest';
import { importAsNew } from '../transfer/import-moves';
import { createCopyAndDeleteMoves, MOVE_UNSURE } from './copy-and-delete-moves';
import { putWorkflowInList, workflowListQuery } from './workflow-list';

const GRAPH = {
  nodes: [{ id: '1', name: '開始', type: 'manualTrigger', position: [0, 0] as [number, number] }],
};

/** The page of the workflow "w". The test responds to its requests. */
async function openPage() {
  const site = await handWorkflowSite(GRAPH);
  const { http, editor, next, sent } = site;
  const queryClient = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const log: string[] = [];
  const moves = createCopyAndDeleteMoves({
    http,
    queryClient,
    editor,
    askToConfirm: { ask: async (question) => (log.push(question), true) },
    goToWorkflow: (id) => log.push(`go ${id}`),
    goToList: () => log.push('list'),
    showError: (message) => log.push(message),
  });

  // Keeps the list in use, so that a reload really sends a request that the tests can answer.
  const sidebar = new QueryObserver(queryClient, workflowListQuery(http));
  onTestFinished(sidebar.subscribe(() => {}));
  const answerList = async (...ids: string[]) =>
    (await next('GET', '/api/workflows')).answer({ data: ids.map((id) => ({ id, name: id })) });
  await answerList('w', 'b');
  return {
    ...site,
    moves,
    queryClient,
    log,
    answerList,
    // Moving the node makes the graph differ from the saved one, which gives the next save
    // something to send.
    edit: () => editor.getState().graph.getState().move('開始', [160, 0]),
    answerCopy: async () =>
      (await next('POST', '/w/duplicate')).answer({ data: { id: 'copy', name: 'w 2', is_active: false } }),
    // Lists the keys in the order in which the copies were requested, including those whose
    // response was lost.
    copyKeys: () =>
      sent('POST', '/w/duplicate').map(({ args }) => (args[1]!.json as { client_key: string }).client_key),
    listed: () => sidebar.getCurrentResult().data?.rows.map(({ name }) => name),
  };
}

it('opens the copy, and adds it to the list', async () => {
  const { moves, answerCopy, answerList, log, listed } = await openPage();
  const copied = moves.duplicateOpenWorkflow();
  await answerCopy();
  await copied;
  expect(log).toEqual(['go copy']);
  await answerList('w', 'b', 'copy');
  expect(listed()).toEqual(['w', 'b', 'copy']);
});

it('opens nothing if the person has opened something else meanwhile', async () => {
  const { moves, answerCopy, answerList, next, log, listed } = await openPage();
  const copied = moves.duplicateOpenWorkflow();
  const removed = moves.deleteOpenWorkflow();
  // Waiting for this request makes sure that the deletion has passed its question and taken its
  // press before the other action is recorded.
  const deletion = await next('DELETE', '/workflows/w');
  recordOtherAction();
  await answerCopy();
  await answerList('w', 'b', 'copy');
  // No list read follows the deletion here. The row of "w" leaves the cached list through the
  // filter alone.
  await deletion.answer(null);
  await Promise.all([copied, removed]);
  expect(log).toEqual(['確定刪除工作流「w」？']);
  expect(listed()).toEqual(['b', 'copy']);
});

it('closes the dialog of an import that worked, but opens the workflow only if the person has waited for it', async () => {
  const { http, queryClient, next, log } = await openPage();
  const importGraph = () =>
    importAsNew(
      {
        http,
        queryClient,
        askBeforeMove: () => true,
        goToWorkflow: (id) => log.push(`go ${id}`),
        closeDialog: () => log.push('closed'),
      },
      GRAPH,
      '匯入',
    );
  const made = { data: { id: 'new', name: '匯入', is_active: false } };
  const late = importGraph();
  const creation = await next('POST', '/api/workflows');
  // Recorded while the creation is open, so the import still closes its dialog but may not open
  // the workflow.
  recordOtherAction();
  await creation.answer(made);
  expect([await late, log.splice(0)]).toEqual(['', ['closed']]);

  const awaited = importGraph();
  await (await next('POST', '/api/workflows')).answer(made);
  expect([await awaited, log]).toEqual(['', ['closed', 'go new']]);
});

it('creates no second copy after a lost response, and a workflow that no longer exists counts as deleted', async () => {
  const { moves, next, log, answerCopy, copyKeys, saveGraph, edit, editor } = await openPage();
  // In the first round both the copy and the list read after it fail, so the outcome stays unknown
  // and `MOVE_UNSURE` is logged. The second round gets its answer and opens the copy.
  for (const answer of ['lost', 'found']) {
    const copied = moves.duplicateOpenWorkflow();
    if (answer === 'lost') {
      await (await next('POST', '/w/duplicate')).fail();
      await (await next('GET', '/api/workflows')).fail();
    } else await answerCopy();
    await copied;
    // This changes the name but not the graph, so the next press still asks for the same copy.
    editor.getState().applyWorkflow({ ...editor.getState().workflow!, name: '新名字' });
  }
  expect(log).toEqual([MOVE_UNSURE, 'go copy']);
  // Once a changed graph is saved, a copy would have other contents. The third key must therefore
  // differ, while the first two are equal.
  edit();
  void editor.getState().save();
  await saveGraph('w');
  // Not awaited, since only the key of its request matters from here on.
  void moves.duplicateOpenWorkflow();
  await answerCopy();
  const [first, second, afterSave] = copyKeys();
  expect([first === second, first === afterSave]).toEqual([true, false]);

  // Drops the entries of the copies, so that the last expectation sees only the deletion.
  log.length = 0;
  const removed = moves.deleteOpenWorkflow();
  await (await next('DELETE', '/workflows/w')).fail(new HttpError(404, '', null));
  await removed;
  expect(log).toEqual(['確定刪除工作流「w」？', 'list']);
});

it('finds a copy whose response was lost, and pressing again creates another one', async () => {
  const { moves, next, log, copyKeys } = await openPage();
  const copied = moves.duplicateOpenWorkflow();
  await (await next('POST', '/w/duplicate')).fail();
  // The row carries the key of the request that was sent. This lets the list show that the copy
  // was made although its response was lost, and it is opened as usual.
  const copy = { id: 'copy', name: 'w 2', client_key: copyKeys()[0] };
  await (await next('GET', '/api/workflows')).answer({ data: [{ id: 'w', name: 'w' }, copy] });
  await copied;
  expect(log).toEqual(['go copy']);
  // The first copy is settled by now, so this press means a further one and needs a key of its
  // own.
  void moves.duplicateOpenWorkflow();
  await next('POST', '/w/duplicate');
  expect(copyKeys()[1]).not.toBe(copyKeys()[0]);
});

it('keeps a new name in the list, even if an older response comes after it', async () => {
  const { queryClient, answerList, listed, editor } = await openPage();
  void queryClient.refetchQueries();
  const written = putWorkflowInList(queryClient, { ...editor.getState().workflow!, name: '新名字' });
  expect(listed()).toEqual(['新名字', 'b']);
  // The answer belongs to the read begun before the rename and still has the old name. If it won,
  // the list would end as w, b.
  await answerList('w', 'b');
  await written;
  expect(listed()).toEqual(['新名字', 'b']);
});
