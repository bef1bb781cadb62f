/*
 * Runs the whole workflow app in a browser against a practice site and checks the settings dialog
 * from the outside: what is typed, what is sent, and what ends up in the tables of the site. Tests
 * hold a request to look at the time before its answer, disturb an endpoint to make it fail, and
 * patch a table to play the part of another window. Each test opens an app of its own and then
 * uses the shared locators.
 */
import { projectSettingsEndpoints } from '@velmora/core/workflow/settings/project-settings-endpoints';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { openWorkflowApp, OPEN_WORKFLOW_ID } from '@velmora/test-kit/workflow/open-workflow-app';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_WORKFLOWS } from '../../../../practice-site/src/features/workflow/seed/seeded-workflows';
import WorkflowApp from '../workflow-app';
import { SEEDED_PROJECTS } from '../../../../practice-site/src/features/people/seeded-projects';

/**
 * The exact match matters: otherwise 「儲存」 would also find 「儲存專案設定」 and 「儲存中…」.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const dialog = () => page.getByRole('dialog');
const zone = () => page.getByRole('combobox', { name: '時區' });
const timeLimit = () => page.getByLabelText('執行時間上限（秒）', { exact: true });

async function openDialog() {
  await button('更多').click();
  await page.getByRole('menuitem', { name: '工作流設定' }).click();
  await expect.element(dialog()).toBeVisible();
}

// The digits are typed on both sides of the site's answer. 60 goes in while the creation is held,
// and the 0 follows once the early id has left the path. The value 600 with the focus kept shows
// that the field was not replaced in between.
test('what was typed stays when the site has created the workflow', async () => {
  const { site, path } = await openWorkflowApp({ app: WorkflowApp });
  const held = await site.hold(workflowEndpoints.create);
  await button('新增工作流').first().click();
  await held.arrived();
  await openDialog();
  await timeLimit().click();
  await userEvent.keyboard('60');
  await held.release();
  await expect.poll(path).not.toContain('early-');
  await userEvent.keyboard('0');
  await expect.element(timeLimit()).toHaveValue(600);
  await expect.element(timeLimit()).toHaveFocus();
});

test('a save sends only its own changes, and keeps those of another window', async () => {
  const { site } = await openWorkflowApp({
    app: WorkflowApp,
    workflow: { settings: { timezone: 'Asia/Taipei' } },
  });
  await expect.element(button('更多')).toBeVisible();
  const saved = async () => (await site.tables.workflows.get(OPEN_WORKFLOW_ID))?.settings;
  // The app was opened with Taipei, so Tokyo in the dialog shows that opening it displays the
  // newer settings.
  await site.tables.workflows.patch(OPEN_WORKFLOW_ID, { settings: { timezone: 'Asia/Tokyo' } });
  await openDialog();
  await expect.element(zone()).toHaveValue('Asia/Tokyo');
  // A private workflow belongs to no project, so there are no settings of one.
  await expect.element(dialog()).not.toHaveTextContent('專案');
  // The dialog still displays Tokyo. If the save sent the time zone along, it would overwrite
  // Seoul, which the comparison after the save would reveal.
  await site.tables.workflows.patch(OPEN_WORKFLOW_ID, { settings: { timezone: 'Asia/Seoul' } });

  await timeLimit().click();
  // Above the limit of 86400, so the save must end in an alert with the dialog still open.
  await userEvent.keyboard('999999');
  await button('儲存').last().click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('執行時間上限要在 1 到 86400 秒之間。');
  await expectAccessible();
  await timeLimit().click();
  // Selects all and types over it. 6e is the start of a number such as 6e3, so it counts as
  // half-typed and blocks the save.
  await userEvent.keyboard('{Control>}a{/Control}6e');
  await expect.element(button('儲存').last()).toBeDisabled();
  await userEvent.keyboard('{Control>}a{/Control}600');
  // Holding the request keeps the save under way long enough to see the label and the disabled
  // button.
  const held = await site.hold(workflowEndpoints.saveSettings);
  await button('儲存').last().click();
  await held.arrived();
  await expect.element(button('儲存中…')).toBeDisabled();
  await held.release();
  await expect.element(dialog()).not.toBeInTheDocument();
  expect(await saved()).toEqual({ timezone: 'Asia/Seoul', run_timeout_seconds: 600 });

  await openDialog();
  // The time zone is the picker that has a value here, so this clears Seoul. The stored settings
  // must then lack the key altogether, not contain null.
  await page.getByRole('button', { name: '清除' }).click();
  // The answer to one save gets lost. The dialog must still close, and the change must be stored.
  await site.disturb({ path: workflowEndpoints.saveSettings.path, loseResponse: true, times: 1 });
  await button('儲存').last().click();
  await expect.element(dialog()).not.toBeInTheDocument();
  expect(await saved()).toEqual({ run_timeout_seconds: 600 });
});

test('a deleted error workflow is shown, can be cleared, and does not prevent saving', async () => {
  // No workflow has this id, so the picker needs a substitute text in place of a name.
  const { site } = await openWorkflowApp({
    app: WorkflowApp,
    workflow: { settings: { error_workflow_id: 'gone' } },
  });
  const saved = async () => (await site.tables.workflows.get(OPEN_WORKFLOW_ID))?.settings;
  const save = async () => {
    await button('儲存').last().click();
    await expect.element(dialog()).not.toBeInTheDocument();
  };
  await openDialog();
  const picker = page.getByRole('combobox', { name: '失敗時執行的工作流' });
  await expect.element(picker).toHaveValue('已經不能用的工作流');
  await timeLimit().click();
  await userEvent.keyboard('600');
  await save();
  // Saving another field leaves the unusable id as it was. Only clearing the picker removes it.
  expect(await saved()).toEqual({ error_workflow_id: 'gone', run_timeout_seconds: 600 });

  await openDialog();
  await page.getByRole('button', { name: '清除' }).click();
  await save();
  expect(await saved()).toEqual({ run_timeout_seconds: 600 });
});

test('a project manager can change the limits of the project, and open a workflow that uses them up', async () => {
  const { site, path, asked } = await openWorkflowApp({
    app: WorkflowApp,
    at: `/workflow/${SEEDED_WORKFLOWS.orders}`,
    seed: ['workflow'],
  });
  await button('執行').click();
  // The run must be in the table before the dialog opens, so that the usage has a run to count.
  await expect.poll(async () => (await site.tables.workflowRuns.all()).length).toBe(1);
  await openDialog();
  await expect.element(page.getByText(/這個小時執行了 1 次，上限 2000 次/)).toBeVisible();

  const limit = page.getByLabelText('每小時最多執行次數');
  await limit.click();
  // The site refuses this value. The request still counts among the two that are expected further
  // down, next to the one with 30.
  await userEvent.keyboard('5000');
  await button('儲存專案設定').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('專案設定存不起來。');
  await limit.click();
  await userEvent.keyboard('{Control>}a{/Control}30');
  // Another window sets 3 concurrent runs while this form has not heard of it. Saving 30 must keep
  // the 3 and bring it into the form.
  await site.tables.projectWorkflowSettings.put({
    ...{ id: SEEDED_PROJECTS.harbour, runs_per_hour: null, concurrent_runs: 3, run_timeout_seconds: null },
    ...{ node_turn_cap: null, keep_runs_days: null, default_error_workflow_id: null },
  });
  await button('儲存專案設定').click();
  // The usage is read again after the save, so its cap changes from 2000 to 30.
  await expect.element(page.getByText(/上限 30 次/)).toBeVisible();
  await expect.element(page.getByLabelText('同時最多執行幾個')).toHaveValue(3);
  await expect.poll(() => site.askedFor(projectSettingsEndpoints.save)).toHaveLength(2);
  await expectAccessible();

  // Saved changes need no question.
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog()).not.toBeInTheDocument();
  // 儲存 saves only the settings of the workflow. Those of the project have their own button, which gets the focus.
  await openDialog();
  await limit.click();
  await userEvent.keyboard('{Control>}a{/Control}40');
  await timeLimit().click();
  await userEvent.keyboard('{Control>}a{/Control}500');
  // Both drafts have changes now. This stores the 500 and leaves the 40 unsaved, so the limit of
  // the project is still 30 afterwards.
  await dialog().getByRole('button', { name: '儲存', exact: true }).click();
  await expect.element(button('儲存專案設定')).toHaveFocus();
  const { settings } = (await site.tables.workflows.get(SEEDED_WORKFLOWS.orders))!;
  expect(settings?.run_timeout_seconds).toBe(500);
  const projectLimit = async () =>
    (await site.tables.projectWorkflowSettings.get(SEEDED_PROJECTS.harbour))?.runs_per_hour;
  expect(await projectLimit()).toBe(30);
  // Presses the button that has just received the focus, without another click. With nothing left
  // unsaved, the next 「儲存」 closes the dialog.
  await userEvent.keyboard('{Enter}');
  await expect.poll(projectLimit).toBe(40);
  await dialog().getByRole('button', { name: '儲存', exact: true }).click();
  await expect.element(dialog()).not.toBeInTheDocument();

  await openDialog();
  await timeLimit().click();
  await userEvent.keyboard('{Control>}a{/Control}400');
  // This is the link in the usage list. The unsaved 400 makes the app ask first: a refusal keeps
  // the dialog and the value, and an agreement closes it.
  await dialog().getByRole('button', { name: '每日訂單整理' }).click();
  await expect.poll(() => asked).toHaveLength(1);
  // Taking the question out of the list lets the next check expect a length of 1 again.
  asked.pop()!.answer(false);
  await expect.element(timeLimit()).toHaveValue(400);
  await dialog().getByRole('button', { name: '每日訂單整理' }).click();
  await expect.poll(() => asked).toHaveLength(1);
  asked.pop()!.answer(true);
  await expect.element(dialog()).not.toBeInTheDocument();
  // The path does not change, because the link leads to the workflow that is already open.
  expect(path()).toBe(`/workflow/${SEEDED_WORKFLOWS.orders}`);
});

// Both saves follow the same course, each with its own field, button and endpoint.
test.each([
  ['執行時間上限（秒）', '儲存', workflowEndpoints.saveSettings],
  ['每小時最多執行次數', '儲存專案設定', projectSettingsEndpoints.save],
])('%s: a refusal is reported if the dialog was closed meanwhile', async (label, save, endpoint) => {
  const { site } = await openWorkflowApp({
    app: WorkflowApp,
    at: `/workflow/${SEEDED_WORKFLOWS.orders}`,
    seed: ['workflow'],
  });
  await openDialog();
  await page.getByLabelText(label, { exact: true }).click();
  await userEvent.keyboard('{Control>}a{/Control}50');
  // The refusal is held back until the dialog has closed. The form can no longer show it then, so
  // the message has to appear on the page and name the workflow.
  const held = await site.hold(endpoint);
  const { method, path } = endpoint;
  await site.disturb({ method, path, answer: { status: 403 } });
  await dialog().getByRole('button', { name: save, exact: true }).click();
  await held.arrived();
  await dialog().getByRole('button', { name: '取消' }).click();
  await expect.element(dialog()).not.toBeInTheDocument();
  await held.release();
  await expect.element(page.getByText(/^「每日訂單整理」：.*存不起來/)).toBeVisible();
});

test('settings of the project that could not be read are not left out silently', async () => {
  const { site } = await openWorkflowApp({
    app: WorkflowApp,
    at: `/workflow/${SEEDED_WORKFLOWS.orders}`,
    seed: ['workflow'],
  });
  // Reading fails until `stop` is called, so the retry below succeeds and brings the section of
  // the project.
  const stop = await site.disturb({ path: projectSettingsEndpoints.read.path, answer: { status: 503 } });
  await openDialog();
  await expect.element(page.getByText('讀不到專案的工作流設定。')).toBeVisible();
  await stop();
  await button('再試一次').click();
  await expect.element(button('儲存專案設定')).toBeVisible();
});

test('a person with read access sees the settings and cannot change them', async () => {
  await openWorkflowApp({
    app: WorkflowApp,
    at: `/workflow/${SEEDED_WORKFLOWS.newBooks}`,
    seed: ['workflow'],
  });
  await openDialog();
  await expect.element(timeLimit()).toBeDisabled();
  // The search is limited to the dialog, so a button of the same name elsewhere on the page does
  // not count.
  await expect.element(dialog().getByRole('button', { name: '儲存', exact: true })).not.toBeInTheDocument();
});
