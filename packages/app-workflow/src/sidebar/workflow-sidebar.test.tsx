/*
 * Runs the whole workflow app in a browser against a test site and checks its list of workflows:
 * groups and search, reads that fail, and scrolling. Each test starts with `open`, whose optional
 * callback can fill the site's tables or make its answers fail.
 */
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { setOnline } from '@velmora/test-kit/set-online';
import { openWorkflowApp, workflowRow } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import WorkflowApp from '../workflow-app';

const list = () => page.getByRole('navigation', { name: '工作流列表' });
/**
 * Reads the list as a person sees it. Each title, count and row is a line of its own, in order, so
 * a group with one match gives 私人, 1, 訂單通知.
 */
const groups = async () =>
  ((await list().findElement()) as HTMLElement).innerText.split('\n').filter((line) => line.trim() !== '');

const open = (prepare?: Parameters<typeof openWorkflowApp>[0]['prepare']) =>
  openWorkflowApp({ app: WorkflowApp, at: '/workflow', seed: ['workflow'], prepare });

test('workflows are grouped by place, a search covers every group, and new ones appear when the person returns', async () => {
  const { site } = await open();
  await expect.element(list().getByText('每日訂單整理')).toBeVisible();
  const all = await groups();
  await page.getByRole('searchbox', { name: '搜尋工作流' }).click();
  // Neither a lone space nor the signs of an unfinished composition may filter the list, so the
  // groups must still equal those read before.
  await userEvent.keyboard(' ');
  await compose('ㄉㄧㄥˋ');
  expect(await groups()).toEqual(all);
  await endComposing('訂單');
  // The word now has a space on both sides and must still match. A group without a match stays,
  // with a text in place of its rows.
  await userEvent.keyboard(' ');
  await expect
    .poll(groups)
    .toEqual(['中庭改造', '（沒有符合的）', '港邊書店', '1', '每日訂單整理', '私人', '1', '訂單通知']);
  // Without the filter, the opened row is at its normal position again, and not where it was among the matches.
  await list().getByText('訂單通知').click();
  await page.getByRole('button', { name: '清除篩選' }).click();
  await expect.poll(groups).not.toContain('（沒有符合的）');
  expect(await groups()).toEqual(all);

  await site.tables.workflows.put(workflowRow('later', '稍後才有的'));
  // Dispatched events do not change the real focus, so hasFocus is mocked for the blur and
  // restored before the focus event. Together they look like leaving the tab and returning.
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  window.dispatchEvent(new Event('blur'));
  hasFocus.mockRestore();
  window.dispatchEvent(new Event('focus'));
  await expect.element(list().getByText('稍後才有的')).toBeVisible();
});

test('a list that could not be read is not called empty, a second press opens a workflow that could not be read, and the node types are read again automatically', async () => {
  await open(async ({ disturb }) => {
    // Each of these reads fails once, so the next request for the same path gets the normal
    // answer.
    for (const { path } of [workflowEndpoints.list, workflowEndpoints.nodeTypes, workflowEndpoints.read])
      await disturb({ path, method: 'GET', answer: { status: 500 }, times: 1 });
  });
  await expect.element(list().getByRole('alert')).toHaveTextContent('讀不到工作流列表。');
  await expect.element(list().getByText('私人')).not.toBeInTheDocument();
  await list().getByRole('button', { name: '再試一次' }).click();
  await list().getByText('每日訂單整理').click();
  await expect.element(page.getByText('這個工作流打不開，請再試一次。')).toBeVisible();
  await list().getByText('每日訂單整理').click();
  setOnline(false);
  setOnline(true);
  await expect.element(page.getByRole('button', { name: '開始 手動觸發' })).toBeVisible();
});

test('a new workflow is visible in a long list, which does not move at a press on a row', async () => {
  await open(async ({ tables }) => {
    const [listed] = await tables.workflows.where({ name: '新書上架' });
    for (let at = 0; at < 40; at++)
      await tables.workflows.put(workflowRow(`count${at}`, `盤點 ${at}`, { projectId: listed!.projectId }));
  });
  const rowOf = (name: string) => list().getByRole('button', { name, exact: false });
  await expect.element(rowOf('盤點 39')).toBeInTheDocument();
  // Makes sure that the list is longer than its visible part. Otherwise the checks on scrolling
  // would pass without any scrolling.
  await expect.element(rowOf('訂單通知')).not.toBeInViewport();
  await page.getByRole('button', { name: '新增工作流' }).first().click();
  await expect.element(rowOf('未命名工作流')).toBeInViewport();

  const nav = await list().findElement();
  // Starts from the top, so that any jump caused by opening a row shows as a scrollTop other than
  // 0.
  nav.scrollTo(0, 0);
  await rowOf('新書上架').click();
  await expect.element(rowOf('新書上架')).toHaveAttribute('aria-current', 'true');
  expect(nav.scrollTop).toBe(0);
});
