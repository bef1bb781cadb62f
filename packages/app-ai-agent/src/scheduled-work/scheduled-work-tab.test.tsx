/*
 * Drives the app in the browser against a seeded practice site and checks what the scheduled work
 * tab does when responses are late, lost or refused, or when data changes behind an open form.
 * Every test starts with openTab, which opens one of two works and hands back the site, the
 * address and the questions put to the person. The tests then hold, disturb or patch the site and
 * read the outcome from the screen, the tables or the path. Where a test acts while a request is
 * under way, it first waits for that request to arrive, because otherwise the order would be left
 * to chance.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { scheduledWorkEndpoints } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { SEEDED_AI } from '../../../../practice-site/src/features/ai-agent/seed/seeded-conversations';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { comeBackToWindow } from '@velmora/test-kit/come-back-to-window';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { setOnline } from '@velmora/test-kit/set-online';

import AiAgentApp from '../ai-agent-app';

const TAB = '/ai-agent/scheduled-work';
const FIRST = SEEDED_AI.scheduledWork;
const SECOND = 'a1c00000-0000-4000-8000-0000000000f2';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (label: string) => page.getByLabelText(label, { exact: true });
/**
 * hasText matches a part of the text, so a row is found by its name although it also shows its
 * state and its next time.
 */
const listRow = (name: string) => page.getByTestId('scheduled-work-list-row').filter({ hasText: name });
/**
 * The form's button is named 新增排程工作 for a new work and 儲存 for an existing one. The round create
 * button shares the first name, so the search is limited to the form.
 */
const submit = page.getByTestId('scheduled-work-form').getByRole('button', { name: /^(儲存|新增排程工作)$/ });

async function openTab(row: string, second: object = {}) {
  const opened = await openApp({
    app: AiAgentApp,
    at: `${TAB}/${row}`,
    seed: ['aiAgent'],
    async prepare({ tables }) {
      // The second work is a copy of the seeded one. A workflow and its scheduled work share one
      // id, so both tables need a row under SECOND, and the name is set on the workflow.
      await tables.workflows.put({ ...(await tables.workflows.get(FIRST))!, id: SECOND, name: '月報' });
      // The spread comes last, so a test can replace any copied field, for example with
      // isShapeIntact: false.
      await tables.scheduledWork.put({ ...(await tables.scheduledWork.get(FIRST))!, id: SECOND, ...second });
    },
  });
  await expect.element(field('名稱')).toBeVisible();

  async function answer(yes: boolean) {
    // Expects exactly one open question and takes it off the list. A question that nobody expected
    // would make the length 2 and fail here, and an answered one cannot be counted again by the
    // next call.
    await expect.poll(() => opened.asked).toHaveLength(1);
    opened.asked.pop()!.answer(yes);
  }
  return { ...opened, answer };
}

/**
 * Leaves the hour alone. Tests that depend on it clear or fill it themselves.
 */
async function fillNewWork() {
  await field('寫進哪段對話').click();
  await page.getByRole('option', { name: '每週的提醒' }).click();
  await field('名稱').fill('澆水');
  await field('每次要 AI 做什麼').fill('提醒我澆水');
}

test("a new work needs its hour, is created once even if a response was lost, and replaces the form in the browser's history", async () => {
  const { router, path, site } = await openTab(FIRST);
  await button('新增排程工作').click();
  await expect.element(submit).toBeDisabled();
  await fillNewWork();

  await field('時').clear();
  await submit.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expectAccessible();

  // The site creates the work, but the response is dropped once. If the form then created it a
  // second time, the table would hold two rows named 澆水 and the length check below would fail.
  await site.disturb({
    method: 'POST',
    path: scheduledWorkEndpoints.create.path,
    loseResponse: true,
    times: 1,
  });
  await field('時').fill('18');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('已儲存。')).toBeVisible();
  await expect.element(page.getByText('每天 18:00')).toBeVisible();
  await expect.element(listRow('澆水')).toHaveAttribute('aria-current');
  const made = await site.tables.workflows.where({ name: '澆水' });
  expect(made).toHaveLength(1);
  expect(path()).toBe(`${TAB}/${made[0]!.id}`);

  // The address of the new work has replaced /new in the history, so one step back leads to the
  // first work and not to a form that was already sent.
  await router.navigate(-1);
  await expect.poll(path).toBe(`${TAB}/${FIRST}`);
});

test('a word that is being composed stays in its box while a new work is saved', async () => {
  const { site } = await openTab(FIRST);
  await button('新增排程工作').click();
  await fillNewWork();
  await field('時').fill('17');
  const held = await site.hold(scheduledWorkEndpoints.create);
  await field('名稱').click();
  // End puts the caret behind 澆水 before Enter submits, so the character that is composed next has
  // to land there and give 澆水花.
  await userEvent.keyboard('{End}{Enter}');
  await held.arrived();
  // The composition begins while the create is held and ends after the detail has appeared. If
  // saving mounted a new form element, the half-composed word and the focus would be lost in
  // between.
  await compose('ㄏㄨㄚ');
  await held.release();
  await expect.element(page.getByTestId('scheduled-work-detail-switch')).toBeVisible();
  await endComposing('花');
  await expect.element(field('名稱')).toHaveValue('澆水花');
  await expect.element(field('名稱')).toHaveFocus();
});

test('a new form that is still empty keeps the caret while the connection is lost for a moment', async () => {
  await openTab(FIRST);
  await button('新增排程工作').click();
  await field('名稱').click();
  setOnline(false);
  // While a new form is open, the round create button and the submit button have the same name, so
  // one of them has to be chosen.
  await expect.element(button('新增排程工作').first()).toBeDisabled();
  setOnline(true);
  await expect.element(button('新增排程工作').first()).toBeEnabled();
  // The keys go to whatever has the focus. The text reaches the name field only if neither losing
  // the connection nor starting the new form again on its return has moved the caret.
  await userEvent.keyboard('water');
  await expect.element(field('名稱')).toHaveValue('water');
});

test('the typed text of a work that was deleted elsewhere can be copied', async () => {
  const { site, copied } = await openTab(FIRST);
  await field('每次要 AI 做什麼').fill('還沒存的要求');
  await field('時').click();
  // The row is removed directly in the table, so the app learns of it from the read that follows
  // when the person comes back to the window.
  await site.tables.scheduledWork.remove(FIRST);
  comeBackToWindow();
  await expect.element(page.getByTestId('scheduled-work-pick')).toBeVisible();
  await button('複製內容').click();
  // The name was not changed, so the copied text holds the request alone.
  await expect.poll(() => copied).toEqual(['還沒存的要求']);
});

test('leaving a form with unsaved changes asks first, and pressing the open work again does not', async () => {
  const { asked, answer, path } = await openTab(FIRST);
  await field('名稱').fill('改過');
  // This row leads to the address that the form already has, so there is nothing to ask.
  await listRow('週會前的提醒').click();
  expect(asked).toEqual([]);

  // Another work, another tab and another app are three different ways out. Each one is refused,
  // so the changed name must still be there for the next attempt and after the last.
  for (const away of [listRow('月報'), page.getByRole('tab', { name: '對話' }), button('在工作流中開啟')]) {
    await away.click();
    await answer(false);
  }
  await expect.element(field('名稱')).toHaveValue('改過');

  await button('開啟對話').click();
  await answer(true);
  await expect.poll(path).toBe(`/ai-agent/conversation/${SEEDED_AI.reminders}`);
});

test('a late save keeps newer text, in its own form and in another one', async () => {
  const { site, answer } = await openTab(FIRST);
  let held = await site.hold(scheduledWorkEndpoints.save);
  await field('名稱').fill('週會');
  await submit.click();
  await held.arrived();
  // This is typed after the request has left, so it is newer than the text that the response will
  // confirm.
  await field('每次要 AI 做什麼').fill('後來打的');
  await held.release();
  await expect.element(page.getByRole('heading', { name: '週會', exact: true })).toBeVisible();
  await expect.element(field('每次要 AI 做什麼')).toHaveValue('後來打的');
  // The request field still differs from what was saved, so the form counts as changed and must
  // not claim to be saved.
  await expect.element(page.getByText('已儲存。')).not.toBeInTheDocument();

  held = await site.hold(scheduledWorkEndpoints.save);
  await field('名稱').fill('例會');
  await submit.click();
  await held.arrived();
  // The second save is still held when the other work opens. Its response may rename the row in
  // the list, but it must not write into the form, which now belongs to 月報.
  await listRow('月報').click();
  await answer(true);
  await expect.element(field('名稱')).toHaveValue('月報');
  await field('名稱').fill('季報');
  await held.release();
  await expect.element(listRow('例會')).toBeVisible();
  await expect.element(field('名稱')).toHaveValue('季報');
});

test('a changed weekday keeps the time and the weekday that another window has set meanwhile', async () => {
  const { site } = await openTab(FIRST);
  // Reads the table and not the form, because a field that shows the right time does not prove
  // that it was stored.
  const saved = async () => (await site.tables.scheduledWork.get(FIRST))!.schedule;
  // The table changes behind the open form. The press below adds just '5', so the result must be
  // the table's 1, 3 and 4 plus 5, at the table's 9:45.
  await site.tables.scheduledWork.patch(FIRST, {
    schedule: { mode: 'weekly', weekdays: ['1', '3', '4'], atHour: 9, atMinute: 45 },
  });
  await page.getByRole('checkbox', { name: '週五' }).click();
  await submit.click();
  await expect.element(page.getByText('已儲存。')).toBeVisible();
  await expect.element(field('分')).toHaveValue(45);
  expect(await saved()).toEqual({ mode: 'weekly', weekdays: ['1', '3', '4', '5'], atHour: 9, atMinute: 45 });

  // Another window sets 14:00. The minute that is typed here belongs to nine o'clock, so the hour is saved with it.
  await site.tables.scheduledWork.patch(FIRST, {
    schedule: { mode: 'weekly', weekdays: ['1', '3', '4', '5'], atHour: 14, atMinute: 0 },
  });
  await field('分').fill('30');
  await submit.click();
  await expect
    .poll(saved)
    .toEqual({ mode: 'weekly', weekdays: ['1', '3', '4', '5'], atHour: 9, atMinute: 30 });

  // Another window sets a mode that has no minute, so the whole schedule of this form is saved.
  await site.tables.scheduledWork.patch(FIRST, { schedule: { mode: 'cron', cron: '0 8 * * *' } });
  await field('分').fill('15');
  await submit.click();
  await expect
    .poll(saved)
    .toEqual({ mode: 'weekly', weekdays: ['1', '3', '4', '5'], atHour: 9, atMinute: 15 });

  // Another window keeps only Monday, which is removed here. Together, no weekday would be left.
  await site.tables.scheduledWork.patch(FIRST, {
    schedule: { mode: 'weekly', weekdays: ['1'], atHour: 9, atMinute: 15 },
  });
  await page.getByRole('checkbox', { name: '週一' }).click();
  await submit.click();
  // Taking '1' out of the table's ['1'] would leave an empty list. The form's own days are saved
  // instead, which are 1, 3, 4 and 5 without 1.
  await expect.poll(saved).toEqual({ mode: 'weekly', weekdays: ['3', '4', '5'], atHour: 9, atMinute: 15 });
});

test('a list that was read before a save does not restore the old name', async () => {
  const { site } = await openTab(FIRST);
  // Held at the response, so the list inside it was read before the save below and still carries
  // the old name.
  const reading = await site.hold(scheduledWorkEndpoints.own, { at: 'response' });
  await page.getByTestId('scheduled-work-detail-switch').click();
  await reading.arrived();
  await field('名稱').fill('例會');
  await submit.click();
  await expect.element(listRow('例會')).toBeVisible();
  // This hold must be in place before the first one is released, because another read follows that
  // release. While it waits, the row has to keep the name 例會 although the old list has just come
  // in.
  const again = await site.hold(scheduledWorkEndpoints.own, { at: 'response' });
  await reading.release();
  await again.arrived();
  await expect.element(listRow('例會')).toBeVisible();
  await again.release();
  // Only the second read confirms both changes, the new name and the work being switched off.
  await expect.element(listRow('例會')).toHaveTextContent('未啟用');
});

test('a late create or delete does not move a person who has opened something else', async () => {
  const { site, answer, path } = await openTab(FIRST);
  const deleting = await site.hold(workflowEndpoints.remove);
  await button('刪除').click();
  await answer(true);
  await deleting.arrived();
  // Nothing was typed in the first work, so this move brings up no question and the held delete is
  // overtaken at once.
  await button('新增排程工作').click();
  await deleting.release();
  await expect.element(listRow('週會前的提醒')).not.toBeInTheDocument();
  expect(path()).toBe(`${TAB}/new`);

  const creating = await site.hold(scheduledWorkEndpoints.create);
  await fillNewWork();
  await submit.click();
  await creating.arrived();
  await listRow('月報').click();
  // The create has not been answered yet, so the typed form still counts as unsaved and leaving it
  // asks.
  await answer(true);
  await creating.release();
  await expect.element(listRow('澆水')).toBeVisible();
  // The created work joins the list, but the address stays with the work that was opened in the
  // meantime.
  expect(path()).toBe(`${TAB}/${SECOND}`);
});

test('a work can be switched and deleted, and an error is shown only under that work', async () => {
  const { site, answer, path } = await openTab(FIRST);
  await page.getByTestId('scheduled-work-detail-switch').click();
  await expect.element(listRow('週會前的提醒')).toHaveTextContent('未啟用');

  // Fails one request to the address of this work, which is the delete that follows.
  await site.disturb({ path: `/workflow/api/workflows/${FIRST}`, answer: { status: 500 }, times: 1 });
  await button('刪除').click();
  await answer(true);
  await expect.element(page.getByRole('alert')).toHaveTextContent('無法刪除');
  await listRow('月報').click();
  // The failure is kept with the id of the work it belongs to, so the detail of another work does
  // not show it.
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();

  // The changed name goes away together with the work. The person has agreed to the deletion, so
  // there is no second question about leaving and no text is offered for copying.
  await field('名稱').fill('不會再問');
  await button('刪除').click();
  await answer(true);
  await expect.element(page.getByTestId('scheduled-work-pick')).toBeVisible();
  expect(path()).toBe(TAB);
  await expect.element(button('複製內容')).not.toBeInTheDocument();
});

test('a deletion that is refused after the person has left the list is reported', async () => {
  const { site, answer, router } = await openTab(FIRST);
  const held = await site.hold(workflowEndpoints.remove);
  // The same delete is both held and disturbed: it waits until it is released and is then answered
  // with 500.
  await site.disturb({ path: workflowEndpoints.remove.path, times: 1, answer: { status: 500 } });
  await button('刪除').click();
  await answer(true);
  await held.arrived();
  await router.navigate('/ai-agent/conversation');
  await expect.element(field('名稱')).not.toBeInTheDocument();
  await held.release();
  // The tab with its detail is gone by now, so the message has to name the work that it is about.
  await expect.element(page.getByText('「週會前的提醒」：無法刪除這個排程工作')).toBeVisible();
});

test('the list follows a deletion that was still running when the person left it and returned', async () => {
  const { site, answer, router } = await openTab(FIRST);
  const held = await site.hold(workflowEndpoints.remove);
  await button('刪除').click();
  await answer(true);
  await held.arrived();
  await router.navigate('/ai-agent/conversation');
  await expect.element(field('名稱')).not.toBeInTheDocument();
  await router.navigate(TAB);
  // The delete is still held, so the list that is read on return rightly contains the row. It has
  // to disappear later, although the request was started before the tab was left.
  await expect.element(listRow('週會前的提醒')).toBeVisible();
  await held.release();
  await expect.element(listRow('週會前的提醒')).not.toBeInTheDocument();
});

test('a change counts if the site has made it, even if its response was lost', async () => {
  const { site, answer, path } = await openTab(FIRST);
  // The site carries out the change and drops the response, so the app cannot take the missing
  // answer for a failure.
  const loseNext = (path: string) => site.disturb({ path, loseResponse: true, times: 1 });

  await loseNext(`/ai-agent/api/scheduled-work/${FIRST}`);
  await field('名稱').fill('例會');
  await submit.click();
  await expect.element(page.getByText('已儲存。')).toBeVisible();

  await loseNext(`/workflow/api/workflows/${FIRST}/active`);
  await page.getByTestId('scheduled-work-detail-switch').click();
  await expect.element(listRow('例會')).toHaveTextContent('未啟用');

  await loseNext(`/workflow/api/workflows/${FIRST}`);
  await button('刪除').click();
  await answer(true);
  await expect.element(listRow('例會')).not.toBeInTheDocument();
  expect(path()).toBe(TAB);
});

test('that a work may have been deleted is only said until it was read again', async () => {
  const { site, answer } = await openTab(FIRST);
  // A 502 does not tell whether the delete was carried out, so the words on the screen can only
  // say that it may have been.
  await site.disturb({ method: 'DELETE', path: workflowEndpoints.remove.path, answer: { status: 502 } });
  // The read is held so that the words can be seen. Once it is released, the list shows that the
  // work still exists and the words must go.
  const read = await site.hold(scheduledWorkEndpoints.own);
  await button('刪除').click();
  await answer(true);
  await expect.element(page.getByText(NO_RESPONSE_WORDS)).toBeVisible();
  await read.release();
  await expect.element(page.getByText(NO_RESPONSE_WORDS)).not.toBeInTheDocument();
});

test('a failed read keeps the rows, and offline nothing can be sent', async () => {
  // With a changed structure the time zone is locked, while the name can still be edited, as the
  // step further down does.
  const { site } = await openTab(SECOND, { isShapeIntact: false });
  await expect.element(page.getByTestId('scheduled-work-structure-changed')).toBeVisible();
  await expect.element(field('時區')).toBeDisabled();

  // There is no times here, so every read of the list fails until restore is called. Pressing the
  // switch starts such a read.
  const restore = await site.disturb({ path: scheduledWorkEndpoints.own.path, answer: { status: 500 } });
  await page.getByTestId('scheduled-work-detail-switch').click();
  await expect.element(button('再試一次')).toBeVisible();
  await expect.element(listRow('月報')).toBeVisible();

  await field('名稱').fill('離線');
  setOnline(false);
  for (const control of [
    submit,
    button('刪除'),
    button('新增排程工作'),
    page.getByTestId('scheduled-work-detail-switch'),
  ]) {
    await expect.element(control).toBeDisabled();
  }
  // The retry button stays usable offline, but a press shows that a connection is needed.
  await button('再試一次').click();
  await expect.element(page.getByTestId('scheduled-work-needs-connection')).toBeVisible();

  // Reads must work again before the connection returns, because otherwise the read that comes
  // with it would fail as well.
  await restore();
  setOnline(true);
  await expect.element(page.getByTestId('scheduled-work-needs-connection')).not.toBeInTheDocument();
  await expect.element(field('名稱')).toHaveValue('離線');

  // While the person was away, the work has run, so its next time has changed. Its new name would put it above the
  // other one, which the person now aims at.
  await site.tables.scheduledWork.patch(FIRST, { nextRunAt: '2030-05-06T01:00:00Z' });
  await site.tables.workflows.patch(FIRST, { name: '1. 週會前的提醒' });
  await listRow('月報').hover();
  comeBackToWindow();
  await expect.element(listRow('1. 週會前的提醒')).toHaveTextContent('2030-05');
  // The new name and time have arrived, but the rows keep their places under the pointer, so a
  // click still hits the row that was aimed at.
  await expect.element(page.getByTestId('scheduled-work-list-row').first()).toHaveTextContent('月報');
  await expect.element(field('名稱')).toHaveValue('離線');
});
