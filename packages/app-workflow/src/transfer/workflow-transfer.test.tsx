/*
 * Drives the whole workflow app in a browser, through its export and import dialogs, against a
 * practice site whose tables the tests can read. The tests check both what the dialogs show and
 * what the site has stored afterwards. One exported file is carried through the longest test,
 * which imports it into its own workflow, as a new one and into an empty one, so the steps there
 * depend on their order.
 */
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { nodeFormEndpoints } from '@velmora/core/workflow/node-form/node-form-endpoints';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { openWorkflowApp, OPEN_WORKFLOW_ID, workflowRow } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_CREDENTIALS } from '../../../../practice-site/src/features/credentials/seeded-credentials';
import WorkflowApp from '../workflow-app';

/**
 * Contains both things that an export has to leave out: a password typed into a node, and the id
 * of a credential. The connections refer to the nodes by name, not by id.
 */
const GRAPH: WorkflowGraph = {
  nodes: [
    {
      id: 'hook',
      name: '收到訂單',
      type: 'webhookTrigger',
      typeVersion: 1,
      position: [0, 0],
      parameters: { path: 'orders', secret: 'very-secret' },
    },
    {
      id: 'mail',
      name: '寄信',
      type: 'sendMail',
      typeVersion: 1,
      position: [300, 0],
      parameters: { account: SEEDED_CREDENTIALS.ownMail, subject: '你好' },
    },
  ],
  connections: { 收到訂單: { main: [[{ node: '寄信', type: 'main', index: 0 }]] } },
};

/**
 * Exact, because 「儲存」 would otherwise also match the button while it says 「儲存中…」.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const dialog = () => page.getByRole('dialog');
const alert = () => dialog().getByRole('alert');
const box = () => page.getByRole('textbox', { name: '工作流 JSON' });
const cards = () => page.getByTestId('node-card');

async function openDialog(row: string) {
  await button('更多').click();
  await page.getByRole('menuitem', { name: row }).click();
  await expect.element(dialog()).toBeVisible();
}

/** The test runner would take half a minute to hand over the largest file, so this puts it into the input itself. */
async function pick(text: string): Promise<void> {
  // The label shows the invitation at first and the name of the last file afterwards, so the
  // second pick in a dialog needs the other half of the pattern.
  const input = (await page.getByLabelText(/選一個 JSON 檔|\.json$/).findElement()) as HTMLInputElement;
  // A list of files has no constructor of its own, but a `DataTransfer` provides one that an input
  // accepts.
  const chosen = new DataTransfer();
  chosen.items.add(new File([text], '工作流.json'));
  input.files = chosen.files;
  // React listens at the root of the page, so the event has to bubble to reach the handler.
  input.dispatchEvent(new Event('change', { bubbles: true }));
}

/**
 * The second workflow has no graph, which makes it an empty target for an import.
 */
const open = () =>
  openWorkflowApp({
    app: WorkflowApp,
    graph: GRAPH,
    others: [workflowRow('empty', '空的')],
    seed: ['credentials'],
  });

test('the export warns of nodes of an unknown type, which may still contain a password', async () => {
  // No node type is called `retired`, so only this one of the three nodes is counted in the
  // warning.
  const old = {
    id: 'old',
    name: '舊的通知',
    type: 'retired',
    position: [0, 200],
    parameters: { key: '1234' },
  } as const;
  await openWorkflowApp({ app: WorkflowApp, graph: { ...GRAPH, nodes: [...GRAPH.nodes, old] } });
  await openDialog('匯出 JSON');
  await expect
    .element(dialog())
    .toHaveTextContent('有 1 個「不認識的節點」會原封不動匯出，裡面可能還有密碼或密鑰。');
  await expectAccessible();
});

test('a workflow is exported without its passwords, and can be imported as a new one and into another', async () => {
  const { site, router, saved, path, asked } = await open();
  // Only one answer fails, so the dialog first shows the error and the retry below then succeeds.
  await site.disturb({ path: nodeFormEndpoints.credentials.path, answer: { status: 502 }, times: 1 });
  await openDialog('匯出 JSON');
  await expect.element(alert()).toHaveTextContent('讀不到憑證和節點的種類。');
  await expect.element(button('匯出 JSON')).toBeDisabled();
  await expectAccessible();
  await button('再試一次').click();
  await button('匯出 JSON').click();
  const [file] = saved as { name: string; text: string }[];
  expect(file!.name).toMatch(/^訂單通知-\d{4}-\d\d-\d\d\.json$/);
  // The ordinary setting next to the password must survive, which shows that the node was not
  // simply emptied.
  expect(file!.text).toContain('"path": "orders"');
  expect(file!.text).not.toContain('very-secret');
  expect(file!.text).not.toContain(SEEDED_CREDENTIALS.ownMail);
  await expectAccessible();
  await button('關閉').first().click();

  await openDialog('匯入 JSON');
  await pick(file!.text);
  await expect.element(dialog()).toHaveTextContent('建立成新的工作流時，憑證對到了：寄信（我的信箱）');
  await expectAccessible();
  await expect
    .element(dialog())
    .toHaveTextContent('建立成新的工作流時，這些節點沒有密碼或密鑰，需要的話要自己再填一次：收到訂單');
  // The workflow from which the file comes has the password still.
  await expect.element(dialog()).not.toHaveTextContent('匯入到現在這個工作流時，這些節點沒有密碼');
  await button('匯入到現在這個工作流').click();
  await expect.element(dialog()).not.toBeInTheDocument();
  await button('儲存').click();
  // Reads the stored row rather than the canvas, so it also covers the save.
  const trigger = async () => (await site.tables.workflows.get(OPEN_WORKFLOW_ID))?.graph?.nodes[0];
  // The file does not contain the password, as checked above, so it can only have been kept from
  // the node that was already in the workflow.
  await expect.poll(trigger).toMatchObject({ parameters: { path: 'orders', secret: 'very-secret' } });

  await openDialog('匯入 JSON');
  await pick(file!.text);
  // The dialog holds a text that is not imported yet, so Escape asks first. The answer `false`
  // keeps it open with its text, which the next import needs.
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => asked).toHaveLength(1);
  asked.pop()!.answer(false);
  // The site creates the workflow, but its response never arrives. The dialog must still close and
  // the new workflow must open.
  await site.disturb({ path: workflowEndpoints.create.path, method: 'POST', loseResponse: true, times: 1 });
  await button('建立成新的工作流').click();
  await expect.element(dialog()).not.toBeInTheDocument();
  const made = await site.tables.workflows.where({ name: '未命名工作流' });
  // Exactly one row shows that the lost response did not lead to a second workflow.
  expect(made).toHaveLength(1);
  // The account is back although the file does not contain its id, because the import has matched
  // the credential again.
  expect(made[0]!.graph?.nodes[1]?.parameters).toEqual({
    account: SEEDED_CREDENTIALS.ownMail,
    subject: '你好',
  });
  await expect.poll(path).toBe(`/workflow/${made[0]!.id}`);

  await router.navigate('/workflow/empty');
  await expect.element(page.getByRole('heading', { level: 1 })).toHaveTextContent('空的');
  await openDialog('匯入 JSON');
  // The node may be at any position, but is visible after the import.
  await pick(file!.text.replace(/"position": \[\s*300,\s*0\s*\]/, '"position": [300, -5000]'));
  await button('匯入到現在這個工作流').click();
  await expect.element(page.getByText('尚未儲存')).toBeVisible();
  await expect.element(cards()).toHaveLength(2);
  for (const name of ['收到訂單', '寄信'])
    await expect.element(cards().filter({ hasText: name })).toBeInViewport();
  // The import has only changed the canvas, so the stored workflow still has no graph.
  expect((await site.tables.workflows.get('empty'))?.graph).toBeUndefined();
  // A single undo has to remove both nodes, as the import counts as one step.
  await button('復原').click();
  await expect.poll(() => cards().elements()).toHaveLength(0);
});

test('a text that is not a workflow shows the reason, and changes nothing', async () => {
  const { site } = await open();
  await openDialog('匯入 JSON');
  await expect.element(box()).toHaveFocus();
  const start = { name: '甲', type: 'manualTrigger', position: [0, 0] };
  // Builds 9000 nested objects around a 1. With two instead of 9000 it would be {"a":{"a":1}}.
  const deep = `${'{"a":'.repeat(9000)}1${'}'.repeat(9000)}`;
  // Pairs of a text and a part of the message that it must cause. The last one, 21 MB of spaces,
  // is refused by the size of the file, before its content is read.
  const refused = [
    ['{"nodes"', '這個檔案不是 JSON'],
    ['[]', '最外層要是一個物件'],
    [JSON.stringify({ nodes: [start, start] }), '節點名稱「甲」重複了'],
    [JSON.stringify({ nodes: [start], connections: { 甲: { main: [[{ node: '乙' }]] } } }), '指向「乙」'],
    [`{"nodes":[{"name":"甲","type":"a","position":[0,0],"parameters":${deep}}]}`, '包了太多層'],
    [' '.repeat(21 * 1024 * 1024), '最多 20 MB'],
  ] as const;
  // All cases share one dialog, so each message also has to replace the one before it.
  for (const [text, why] of refused) {
    await pick(text);
    await expect.element(alert()).toHaveTextContent(why);
    await expect.element(button('建立成新的工作流')).toBeDisabled();
    await expect.element(button('匯入到現在這個工作流')).toBeDisabled();
  }
  await box().click();
  // Typing turns the content into a typed text, which has no file name, so the label shows its
  // invitation again.
  await userEvent.keyboard('{Control>}a{/Control}{{}{Backspace}');
  await expect.element(page.getByText('選一個 JSON 檔')).toBeVisible();
  await button('取消').click();
  await expect.element(page.getByText('尚未儲存')).not.toBeInTheDocument();
  // The comparison is with the whole graph, so even a small change by a refused text would be
  // noticed.
  expect((await site.tables.workflows.get(OPEN_WORKFLOW_ID))?.graph).toEqual(GRAPH);
});
