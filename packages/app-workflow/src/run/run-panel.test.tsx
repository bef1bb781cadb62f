import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { openWorkflowApp } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import WorkflowApp from '../workflow-app';

const GRAPH: WorkflowGraph = {
  nodes: [
    { id: 'start', name: '開始', type: 'manualTrigger', position: [0, 0] },
    {
      id: 'note',
      name: '寫訊息',
      type: 'setFields',
      position: [300, 40],
      parameters: { fields: [{ name: '標題', value: '七月的新書' }] },
    },
  ],
  connections: { 開始: { main: [[{ node: '寫訊息', type: 'main', index: 0 }]] } },
};

const panel = () => page.getByRole('region', { name: '執行面板' });
const inPanel = (name: string | RegExp) => panel().getByRole('button', { name, exact: true });

test('a person runs a workflow, reads what a node gave out, and opens an earlier run', async () => {
  await openWorkflowApp({ app: WorkflowApp, graph: GRAPH });
  await page.getByRole('button', { name: '顯示執行面板' }).click();
  await expect.element(panel().getByText('還沒有執行過。')).toBeVisible();
  await expect.element(panel().getByText(/^按上面的「執行」開始/)).toBeVisible();

  await page.getByRole('button', { name: '執行', exact: true }).click();
  await inPanel(/^打開 寫訊息 的資料/).click();
  const output = panel().getByRole('region', { name: '輸出資料' });
  await expect.element(output.getByRole('columnheader', { name: '標題' })).toBeVisible();
  await expect.element(output.getByText('七月的新書')).toBeVisible();
  await expectAccessible();

  await panel().getByRole('list', { name: '執行紀錄' }).getByRole('button').click();
  await expect.element(page.getByText(/^這是那次執行時的流程圖/)).toBeVisible();
  await expect.element(inPanel(/^打開 寫訊息 的資料/)).toHaveAttribute('aria-pressed', 'false');
});
