/*
 * Runs the version list inside the whole workflow app in a browser, against a test site whose
 * tables can be read directly. The tests delete cards from a graph of two, saving some deletions
 * and leaving others unsaved, then restore a version from the dialog. They check the canvas and
 * the unsaved mark, and two of them also check the graph that the site holds. The order matters: a
 * deletion that is saved gives the list its versions, and a later one gives the restore something
 * to discard.
 */
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { ONE_WORKFLOW, workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { openWorkflowApp, OPEN_WORKFLOW_ID } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import WorkflowApp from '../workflow-app';

const GRAPH: WorkflowGraph = {
  nodes: [
    { id: 'start', name: '開始', type: 'manualTrigger', position: [0, 0] },
    { id: 'note', name: '寫訊息', type: 'setFields', position: [300, 40] },
  ],
  connections: {},
};

/**
 * The exact match matters, because 還原 is also the start of the longer label 還原成這個版本.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const dialog = () => page.getByRole('dialog');
const rows = () => page.getByTestId('history-row');
const cards = () => page.getByTestId('node-card');
const card = (name: string) => cards().filter({ hasText: name });
const unsavedMark = () => page.getByText('尚未儲存');

async function openVersions() {
  await button('更多').click();
  await page.getByRole('menuitem', { name: '版本紀錄' }).click();
  await expect.element(dialog()).toBeVisible();
}

async function deleteCard(name: string) {
  await card(name).click();
  await userEvent.keyboard('{Delete}');
  await expect.element(card(name)).not.toBeInTheDocument();
}

test('a version can be compared, shown on the canvas and restored', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp, graph: GRAPH });
  // Reads the names from the site's table and not from the canvas, so unsaved deletions do not
  // show up here.
  const savedNames = async () =>
    (await site.tables.workflows.get(OPEN_WORKFLOW_ID))?.graph?.nodes.map(({ name }) => name);
  await openVersions();
  await expect.element(dialog()).toHaveTextContent('還沒有版本紀錄。');
  await userEvent.keyboard('{Escape}');

  await deleteCard('寫訊息');
  await button('儲存').click();
  await expect.element(unsavedMark()).not.toBeInTheDocument();
  await openVersions();
  // The last row holds the graph from before the save. Compared with the one card on the canvas,
  // it would bring 寫訊息 back.
  await rows().last().click();
  await expect.element(dialog()).toHaveTextContent('會加回來寫訊息');
  await expectAccessible();

  await button('在畫布上看').click();
  await expect.element(page.getByRole('status')).toHaveTextContent('這是以前的版本，只能看，不能改。');
  await expect.element(card('寫訊息')).toBeVisible();
  await button('回到編輯').click();
  await expect.element(card('寫訊息')).not.toBeInTheDocument();

  // This deletion stays unsaved: the canvas is empty while the site still has 開始. That difference
  // is what makes the restore ask first.
  await deleteCard('開始');
  await openVersions();
  await rows().last().click();
  await button('還原成這個版本').click();
  const question = page.getByRole('alertdialog');
  await expect.element(question).toHaveTextContent('還原會把它們換掉');
  await question.getByRole('button', { name: '取消' }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(await savedNames()).toEqual(['開始']);

  // The site restores it, but the response is lost.
  await site.disturb({ path: `${ONE_WORKFLOW}/history/:record/restore`, loseResponse: true, times: 1 });
  // One press has to be enough even though the first response is lost. The canvas goes from no
  // cards to two.
  await button('還原成這個版本').click();
  await question.getByRole('button', { name: '還原' }).click();
  await expect.element(dialog()).not.toBeInTheDocument();
  await expect.element(unsavedMark()).not.toBeInTheDocument();
  await expect.poll(() => cards().elements()).toHaveLength(2);
  expect(await savedNames()).toEqual(['開始', '寫訊息']);
});

test('restoring the version that the site already has discards unsaved changes', async () => {
  await openWorkflowApp({ app: WorkflowApp, graph: GRAPH });
  await deleteCard('寫訊息');
  await button('儲存').click();
  await expect.element(unsavedMark()).not.toBeInTheDocument();
  await deleteCard('開始');
  await openVersions();
  // The first row equals what the site has, the graph with only 開始. The site has nothing to
  // change, yet the empty canvas must get that card back.
  await rows().first().click();
  await button('還原成這個版本').click();
  await page.getByRole('alertdialog').getByRole('button', { name: '還原' }).click();
  await expect.element(dialog()).not.toBeInTheDocument();
  await expect.element(card('開始')).toBeVisible();
  await expect.element(unsavedMark()).not.toBeInTheDocument();
});

test('a restore waits for a running save', async () => {
  const { site } = await openWorkflowApp({ app: WorkflowApp, graph: GRAPH });
  await deleteCard('寫訊息');
  await button('儲存').click();
  await expect.element(unsavedMark()).not.toBeInTheDocument();
  await deleteCard('開始');
  // Holding the request keeps the save of the empty graph unfinished while the restore is
  // confirmed.
  const held = await site.hold(workflowEndpoints.saveGraph);
  await button('儲存').click();
  await held.arrived();
  await openVersions();
  await rows().last().click();
  await button('還原成這個版本').click();
  await page.getByRole('alertdialog').getByRole('button', { name: '還原' }).click();
  await expect.element(button('還原成這個版本')).toBeDisabled();
  await held.release();
  await expect.element(dialog()).not.toBeInTheDocument();
  await expect.poll(() => cards().elements()).toHaveLength(2);
  // If the save were written after the restore, the site would have no nodes here instead of two.
  expect((await site.tables.workflows.get(OPEN_WORKFLOW_ID))?.graph?.nodes).toHaveLength(2);
});
