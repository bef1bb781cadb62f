import { openWorkflowApp, OPEN_WORKFLOW_ID } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import WorkflowApp from './workflow-app';

test('the address names the workflow', async () => {
  const { path } = await openWorkflowApp({ app: WorkflowApp, at: `/workflow/${OPEN_WORKFLOW_ID}/?x=1#h` });
  await expect.element(page.getByText('訂單通知')).toBeVisible();
  expect(path() + location.search + location.hash).toBe(`/workflow/${OPEN_WORKFLOW_ID}?x=1#h`);
});
