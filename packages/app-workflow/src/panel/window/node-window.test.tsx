import { SEEDED_WORKFLOWS } from '@velmora/test-kit/site/workflow';
import { openWorkflowApp } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import WorkflowApp from '../../workflow-app';

const cards = () => page.getByTestId('node-card');
const box = () => page.getByRole('dialog');
const unsavedMark = () => page.getByText('尚未儲存');

test.each(Object.entries(SEEDED_WORKFLOWS))(
  'a look at every node of %s changes nothing',
  async (_name, id) => {
    await openWorkflowApp({ app: WorkflowApp, at: `/workflow/${id}`, seed: 'all' });
    await expect.element(cards().first()).toBeVisible();
    for (const card of cards().all()) {
      await card.dblClick();
      await expect.element(box().getByRole('heading', { level: 3, name: '節點' })).toBeVisible();
      await box().getByRole('tab', { name: '節點設定' }).click();
      await expect.element(box().getByLabelText('節點名稱')).toBeVisible();
      await box().getByRole('tab', { name: '欄位' }).click();
      await expect.element(box().getByText('有尚未套用的修改')).not.toBeInTheDocument();
      await userEvent.keyboard('{Escape}');
      await expect.element(box()).not.toBeInTheDocument();
    }
    await expect.element(unsavedMark()).not.toBeInTheDocument();
  },
);
