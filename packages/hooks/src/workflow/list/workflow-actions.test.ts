/*
 * Checks copying, deleting and importing workflows, and the cached list, against a site whose
 * requests stay open until the test answers them. The order of the answers is therefore the order
 * of events under test. `openPage` connects the actions to a log of questions and navigations,
 * while a query observer takes the place of the sidebar. Tests start an action without awaiting
 * it, answer its requests and only then await it, because awaiting it first would never end.
 */
import { QueryClient, QueryObserver } from '@tanstack/react-query';
import { earlyIds } from '@velmora/core/http/early-ids';
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { HttpError } from '@velmora/core/http/http-client';
import { markOutcomeUnknown } from '@velmora/core/http/request-failures';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import { newWorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { handWorkflowSite } from '@velmora/test-kit/workflow/hand-workflow-site';
import { expect, it, onTestFinished } from 'vitest';
import { importAsNew } from '../transfer/import-workflow';
import { createCopyAndDeleteActions } from './copy-and-delete-actions';
import { putWorkflowInList, workflowListQuery } from './workflow-list';

const GRAPH = {
  nodes: [{ id: '1', name: '開始', type: 'manualTrigger', position: [0, 0] as [number, number] }],
};

/** The page of the workflow "w". The test responds to its requests. */
async function openPage() {
  const site = await handWorkflowSite(GRAPH);
  const { http, editor, next } = site;
  // With retries on, a failed list read would be sent again and stay unsettled, instead of failing
  // at once.
  const queryClient = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const log: string[] = [];
  // `ask` logs the question and yields true through the comma expression, so deletions here are
  // confirmed without a further step.
  const actions = createCopyAndDeleteActions({
    http,
    queryClient,
    editor,
    askToConfirm: { ask: async (question) => (log.push(question), true) },
    goToWorkflow: (id) => log.push(`go ${id}`),
    goToList: () => log.push('list'),
  });

  // The list needs an active observer: subscribing starts the first read, and a later invalidation
  // then fetches again instead of only marking the list as stale.
  const sidebar = new QueryObserver(queryClient, workflowListQuery(http));
  onTestFinished(sidebar.subscribe(() => {}));
  const answerList = async (...ids: string[]) =>
    (await next('GET', '/api/workflows')).answer({ data: ids.map((id) => ({ id, name: id })) });
  await answerList('w', 'b');
  return {
    ...site,
    actions,
    queryClient,
    log,
    answerList,
    // A list read is answered before the POST is awaited, so a copy takes two answers here.
    async answerCopy() {
      await answerList('w', 'b');
      await (
        await next('POST', '/w/duplicate')
      ).answer({ data: { id: 'copy', name: 'w 2', is_active: false } });
    },
    listed: () => sidebar.getCurrentResult().data?.rows.map(({ name }) => name),
  };
}

it('opens the copy, and adds it to the list', async () => {
  const { actions, answerCopy, answerList, log, listed } = await openPage();
  const copied = actions.duplicateOpenWorkflow();
  await answerCopy();
  await copied;
  expect(log).toEqual(['go copy']);
  // The action does not wait for the reload that follows a copy, so "go copy" is logged before the
  // new row arrives with this answer.
  await answerList('w', 'b', 'copy');
  expect(listed()).toEqual(['w', 'b', 'copy']);
});

it('opens nothing if the person has opened something else meanwhile', async () => {
  const { actions, answerCopy, answerList, next, log, listed } = await openPage();
  const copied = actions.duplicateOpenWorkflow();
  const removed = actions.deleteOpenWorkflow();
  // Once the DELETE request is out, the question has been answered and both actions have taken
  // their press. The other action recorded next is thus later than both, and neither may navigate.
  const deletion = await next('DELETE', '/workflows/w');
  recordOtherAction();
  await answerCopy();
  await answerList('w', 'b', 'copy');
  // The list just read still has "w", because the deletion was open. Its success filters the
  // cached rows without another read: w, b, copy becomes b, copy.
  await deletion.answer(null);
  await Promise.all([copied, removed]);
  expect(log).toEqual(['確定刪除工作流「w」？']);
  expect(listed()).toEqual(['b', 'copy']);
});

it('closes the dialog of an import that worked, but opens the workflow only if the person has waited for it', async () => {
  const { http, queryClient, next, log, answerList } = await openPage();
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
  await answerList('w', 'b');
  const creation = await next('POST', '/api/workflows');
  recordOtherAction();
  await creation.answer(made);
  // `splice(0)` returns the entries and also empties the log, so the second import is checked from
  // a clean start.
  expect([await late, log.splice(0)]).toEqual(['', ['closed']]);

  // Answers the read that the first import left open. The second import has not begun yet, and its
  // own read is answered after it starts.
  await answerList('w', 'b');
  const awaited = importGraph();
  await answerList('w', 'b');
  await (await next('POST', '/api/workflows')).answer(made);
  expect([await awaited, log]).toEqual(['', ['closed', 'go new']]);
});

it('removes a new workflow from the list that was deleted before the site had created it', async () => {
  const { actions, editor, next, listed, queryClient, answerList } = await openPage();
  void queryClient.refetchQueries();
  await answerList('w', 'made-workflow');
  const id = earlyIds.take();
  editor.getState().openNew(newWorkflowRecord(id, '新的'));
  // The deletion begins while the page knows only the early id. `earlyIds.create` then ties that
  // id to "made-workflow", which the DELETE must address. The row is listed under the new id as
  // well, so filtering by the early one would leave it in the list.
  const removed = actions.deleteOpenWorkflow();
  await earlyIds.create(id, async () => 'made-workflow');
  await (await next('DELETE', '/workflows/made-workflow')).answer(null);
  await removed;
  expect(listed()).toEqual(['w']);
});

it('names the workflow that could not be deleted if another one is open by then', async () => {
  const told: (string | undefined)[] = [];
  onTestFinished(pageUnsavedWork.onLostWords((_words, refusal) => told.push(refusal)));
  const { actions, next, open, editor } = await openPage();
  const removed = actions.deleteOpenWorkflow();
  // The action holds the record it read at the press. The refusal therefore names "w" although "b"
  // is open when it arrives, and it must not appear as an error of "b".
  await open('b');
  await (await next('DELETE', '/workflows/w')).fail(new HttpError(403, '', { message: '不能刪。' }));
  await removed;
  expect([told, editor.getState().error]).toEqual([['「w」：不能刪。'], '']);
});

it('counts a workflow that no longer exists as deleted', async () => {
  const { actions, next, log } = await openPage();
  const removed = actions.deleteOpenWorkflow();
  // A 404 must end like a successful deletion, with the move to the list after the question.
  await (await next('DELETE', '/workflows/w')).fail(new HttpError(404, '', null));
  await removed;
  expect(log).toEqual(['確定刪除工作流「w」？', 'list']);
});

it('says that a workflow may have been deleted until it is in the list again', async () => {
  const { next, actions, editor, answerList, queryClient } = await openPage();
  const remove = async () => {
    const removed = actions.deleteOpenWorkflow();
    await (await next('DELETE', '/workflows/w')).fail(markOutcomeUnknown(new HttpError(500, '', null)));
    await removed;
  };
  await remove();
  expect(editor.getState().error).toBe(NO_RESPONSE_WORDS);
  // A failed read says nothing about the workflow. `ifStillListed` keeps listening through it and
  // acts only on the next successful read.
  await (await next('GET', '/api/workflows')).fail(new HttpError(500, '', null));
  expect(editor.getState().error).toBe(NO_RESPONSE_WORDS);
  void queryClient.refetchQueries();
  await answerList('w', 'b');
  // Polled because the error is cleared from a query cache event, which may come after the answer
  // has been handed over.
  await expect.poll(() => editor.getState().error).toBe('');

  await remove();
  // This read succeeds without "w", which fits a deletion that was carried out, so the message
  // stays.
  await answerList('b');
  expect(editor.getState().error).toBe(NO_RESPONSE_WORDS);
});

it('keeps a new name in the list, even if an older response comes after it', async () => {
  const { queryClient, answerList, listed, editor } = await openPage();
  // This read starts before the rename, so its answer below still calls the row "w". The new name
  // has to survive that answer, not just the moment of writing.
  void queryClient.refetchQueries();
  const written = putWorkflowInList(queryClient, { ...editor.getState().workflow!, name: '新名字' });
  expect(listed()).toEqual(['新名字', 'b']);
  await answerList('w', 'b');
  await written;
  expect(listed()).toEqual(['新名字', 'b']);
});
