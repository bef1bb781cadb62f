/*
 * Runs the Variables tab in a browser against a practice site whose tables the tests read and
 * change directly. The tests cover what can come between a form and its save: a lost response, a
 * change made meanwhile, and an answer that arrives after the form was closed. They also check
 * where the focus goes after a form or a row is gone.
 */
import { variableEndpoints } from '@velmora/core/settings/variables/variable-requests';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import SettingsApp from '../../settings-app';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const box = (name: string) => page.getByRole('textbox', { name, exact: true });
/**
 * `hasText` looks at the whole row, so a row can be found by its value as well as by its name.
 */
const row = (name: string) => page.getByRole('row').filter({ hasText: name });
const edit = (name: string) => row(name).getByRole('button', { name: /編輯/ });
const expectClosed = () => expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
const openTab = () => openApp({ app: SettingsApp, at: '/settings/variables', seed: ['variables'] });

test('a Variable whose response was lost is created once, and a duplicate name is reported at the name', async () => {
  const { site } = await openTab();
  await button('＋ 新增變數').click();
  await expect.element(page.getByRole('radio', { name: '私人' })).toBeChecked();
  await box('名稱').click();
  // The spaces must be dropped: the preview shows `$vars.greeting` without them, and the table is
  // searched for `greeting` below.
  await userEvent.keyboard(' greeting ');
  await expect.element(page.getByText('{{ $vars.greeting }}')).toBeVisible();
  await expectAccessible();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('這個位置已經有同名的變數。');

  // The create is carried out but its response is lost once. The dialog must still close, and the
  // table must hold one row and not two.
  await site.disturb({ method: 'POST', path: variableEndpoints.create.path, loseResponse: true, times: 1 });
  await page.getByRole('radio', { name: '港邊書店' }).click();
  await box('值').fill('歡迎光臨');
  await button('儲存').click();
  await expectClosed();
  await expect.element(row('歡迎光臨')).toHaveTextContent('港邊書店');
  expect(
    await site.tables.variables.where({ name: 'greeting', projectId: SEEDED_PROJECTS.harbour }),
  ).toHaveLength(1);
  await expect.element(button('＋ 新增變數')).toHaveFocus();
});

test('a Variable that was changed meanwhile is not saved, and the typed text is kept', async () => {
  const { site } = await openTab();
  await edit('shopName').click();
  // Changes the row while its form is open, so the save below starts from an outdated state and
  // must be refused.
  await site.tables.variables.patch('shop-name', { value: '海邊書店', version: 1 });
  await box('值').fill('山上書店');
  await button('儲存').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('改過了');
  await expect.element(box('值')).toHaveValue('山上書店');
  await button('取消').click();

  // The response to this save is lost. A second one would be refused because of the first.
  await site.disturb({ method: 'PATCH', path: variableEndpoints.update.path, loseResponse: true, times: 1 });
  // The row is found by the value that was patched in above, and the form must open with that
  // value and not with the text that was cancelled.
  await edit('海邊書店').click();
  await expect.element(box('值')).toHaveValue('海邊書店');
  await box('值').fill('山上書店');
  await button('儲存').click();
  await expectClosed();
  await expect.element(edit('山上書店')).toHaveFocus();

  // When a row is deleted, the row that is now in its place gets the focus.
  await row('greeting').getByRole('button', { name: /刪除/ }).click();
  await button('刪除').click();
  await expect.element(row('greeting')).not.toBeInTheDocument();
  await expect.element(row('largeOrder').getByRole('button', { name: /刪除/ })).toHaveFocus();
});

test('a save that succeeds or fails after its form was closed does not change the next form', async () => {
  const { site, asked } = await openTab();
  // Keeps the update waiting until `release`, so that the form can be closed while its save is
  // still running.
  const held = await site.hold(variableEndpoints.update);
  await edit('shopName').click();
  await box('值').fill('山上書店');
  await button('儲存').click();
  await held.arrived();
  // During the save the box is inside an `inert` element, so its text cannot be changed.
  expect((await box('值').findElement()).closest('[inert]')).not.toBeNull();
  await userEvent.keyboard('{Escape}');
  // Escape does not close the form at once. The question arrives in `asked`, and answering `true`
  // lets the form close.
  await expect.poll(() => asked).toHaveLength(1);
  asked[0]!.answer(true);
  await expectClosed();
  // With the row gone, the held update must fail once it is released.
  await site.tables.variables.remove('shop-name');

  await edit('largeOrder').click();
  await box('值').fill('2000');
  // The first save fails while the second form is open. The message names `shopName`, so it is not
  // taken for an error of this form, and the typed 2000 must stay.
  await held.release();
  await expect.element(page.getByText('「shopName」：這個變數已經不存在，可能已被刪除。')).toBeVisible();
  await expect.element(box('值')).toHaveValue('2000');
  await button('儲存').click();
  await expectClosed();
  await expect.element(row('largeOrder')).toHaveTextContent('2000');
});
