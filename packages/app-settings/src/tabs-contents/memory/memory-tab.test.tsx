/*
 * Runs the whole settings app at the memory tab against a test site with seeded facts. The tests
 * hold, replace or lose single responses to force an order of events, then check the rows, the
 * input, the focus and the questions about unsaved work. A hold or disturbance has to be set
 * before the click that sends its request.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { memoryEndpoints } from '@velmora/core/settings/memory/memory-requests';
import { MEMORY_SWITCH_LABEL } from '@velmora/core/settings/memory/memory-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import SettingsApp from '../../settings-app';

/**
 * The fact helper finds a row by its visible number. It matches part of the text, so #1 would also
 * find #10; the tests stay below that.
 */
async function openTab() {
  const opened = await openApp({ app: SettingsApp, at: '/settings/memory', seed: ['settings'] });
  const fact = (number: number) => opened.screen.getByRole('listitem').filter({ hasText: `#${number}` });
  return { ...opened, fact };
}

// Covers both places where text is typed, the add box and the editor of a row, each with a slow, a
// lost and a refused save.
test('text typed while a fact is added or edited is kept', async () => {
  const { screen, site, fact, asked } = await openTab();
  const box = screen.getByRole('textbox', { name: '新增記憶' });

  // The held request leaves time to type more before the fact is saved.
  const adding = await site.hold(memoryEndpoints.add);
  await box.fill('喜歡烏龍茶。');
  await expectAccessible();
  await screen.getByRole('button', { name: '新增', exact: true }).click();
  await adding.arrived();
  await compose('ㄅ');
  await adding.release();
  await expect.element(fact(4)).toHaveTextContent('喜歡烏龍茶。');
  // The saved text is still there, because changing the value during a composition would disturb
  // the input method.
  await expect.element(box).toHaveValue('喜歡烏龍茶。ㄅ');
  await endComposing('不加糖');
  // The box held 喜歡烏龍茶。不加糖 when the composition ended, and the six saved characters were cut from
  // its start.
  await expect.element(box).toHaveValue('不加糖');

  // The site saves it, but the response is lost.
  await site.disturb({ path: memoryEndpoints.add.path, loseResponse: true, times: 1 });
  await screen.getByRole('button', { name: '新增', exact: true }).click();
  await passTimeUntil(() => fact(5).query());
  await expect.element(box).toHaveValue('');
  // Three seeded facts and two added ones make five. A sixth would mean that the lost response led
  // to a second copy.
  expect(await site.tables.memoryFacts.all()).toHaveLength(5);

  // A text that is too long is refused and kept, and opening another tab causes a question.
  await box.click();
  // One character more than the 200 that the site accepts.
  await endComposing('長'.repeat(201));
  await screen.getByRole('button', { name: '新增', exact: true }).click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('1 到 200 個字');
  await screen.getByRole('button', { name: '記憶', exact: true }).click();
  // The click was on the tab that is already open, so nothing would be lost and nothing is asked.
  expect(asked).toEqual([]);
  await screen.getByRole('button', { name: '變數' }).click();
  await expect.poll(() => asked).toHaveLength(1);
  // Answering no keeps the person on this tab, with the text untouched.
  asked[0]!.answer(false);
  await expect.element(box).toHaveValue('長'.repeat(201));
  // Emptied, so that the add box no longer counts as unsaved in the steps below.
  await box.fill('');

  const changing = await site.hold(memoryEndpoints.change);
  const save = fact(1).getByRole('button', { name: '儲存' });
  await fact(1).getByRole('button', { name: '編輯' }).click();
  // Typed without a click into the box, which works only if the editor took the focus with its
  // caret at the end.
  await userEvent.keyboard('！');
  await expect.element(fact(1).getByRole('textbox')).toHaveValue('報價一律以新台幣計，並註明是否含稅。！');
  await fact(1).getByRole('textbox').fill('報價含稅');
  await save.click();
  await changing.arrived();
  // The draft is now longer than the text being saved, so the success must neither close the
  // editor nor put back 報價含稅.
  await fact(1).getByRole('textbox').fill('報價含稅與運費');
  await changing.release();
  await expect.element(save).toBeEnabled();
  await expect.element(fact(1).getByRole('textbox')).toHaveValue('報價含稅與運費');

  await site.disturb({ path: memoryEndpoints.change.path, loseResponse: true, times: 1 });
  await save.click();
  // The editor closes although no response arrived, and the row shows the new text.
  await expect.element(fact(1).getByRole('textbox')).not.toBeInTheDocument();
  await expect.element(fact(1)).toHaveTextContent('報價含稅與運費');

  await fact(1).getByRole('button', { name: '編輯' }).click();
  await fact(1).getByRole('textbox').fill('長'.repeat(201));
  await save.click();
  await expect.element(fact(1).getByRole('alert')).toHaveTextContent('1 到 200 個字');

  // Exactly 200 characters are accepted, and they are long enough to make the two-row box scroll.
  await fact(1).getByRole('textbox').fill('長'.repeat(200));
  await save.click();
  await fact(1).getByRole('button', { name: '編輯' }).click();
  // The caret is at the end, which must be visible.
  expect((await fact(1).getByRole('textbox').findElement()).scrollTop).toBeGreaterThan(0);
});

// The add box is gone when the refusal arrives, so its own error line can no longer show the text.
test('leaving while a fact is being saved asks nothing, and a late refusal offers the text for copying', async () => {
  const { screen, site } = await openTab();
  const { path } = memoryEndpoints.add;
  await site.disturb({ method: 'POST', path, answer: { status: 422, body: { message: '太長了。' } } });
  await screen.getByRole('textbox', { name: '新增記憶' }).click();
  await userEvent.keyboard('每週五盤點');
  const held = await site.hold(memoryEndpoints.add);
  await screen.getByRole('button', { name: '新增', exact: true }).click();
  await held.arrived();
  // The text equals the one being sent, so MemoryAddBox does not report it as unsaved.
  expect(pageUnsavedWork.isLostBy({ to: '/settings/voice' })).toBe(false);
  await screen.getByRole('button', { name: '聲音' }).click();
  await expect.element(screen.getByRole('heading', { name: '聲音' })).toBeVisible();

  await held.release();
  await expect.element(screen.getByText('太長了。')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: /複製/ })).toBeVisible();
});

// The change is the name that the message must show, and the button is the one to press. The
// newest fact is listed first, so the first 刪除 belongs to #3.
test.for([
  { change: MEMORY_SWITCH_LABEL, sent: memoryEndpoints.turn, button: MEMORY_SWITCH_LABEL },
  { change: '刪除 #3', sent: memoryEndpoints.remove, button: '刪除' },
])('the refusal of $change is told if the person has left the tab', async ({ change, sent, button }) => {
  const { screen, site } = await openTab();
  await site.disturb({ method: sent.method, path: sent.path, answer: { status: 500 } });
  const held = await site.hold(sent);
  await screen.getByRole('button', { name: button, exact: true }).first().click();
  // Leaving only after the request has arrived makes sure that the refusal comes too late for the
  // tab.
  await held.arrived();
  await screen.getByRole('button', { name: '聲音' }).click();
  await expect.element(screen.getByRole('heading', { name: '聲音' })).toBeVisible();
  await held.release();
  await expect.element(screen.getByText(`「${change}」：儲存失敗`)).toBeVisible();
});

// Changes of the memory go out one at a time, so a pending add may not have been sent yet.
test('closing the window asks first while a new fact still waits for another change of the memory', async () => {
  const { screen, site, fact } = await openTab();
  const removing = await site.hold(memoryEndpoints.remove);
  await fact(3).getByRole('button', { name: '刪除' }).click();
  await removing.arrived();
  // The delete has already reached the site, so closing the window would not lose it.
  expect(pageUnsavedWork.isLostBy('close')).toBe(false);
  await screen.getByRole('textbox', { name: '新增記憶' }).click();
  await userEvent.keyboard('每週五盤點');
  await screen.getByRole('button', { name: '新增', exact: true }).click();
  await expect.element(screen.getByRole('button', { name: '新增', exact: true })).toBeDisabled();
  // The add is pending but still waits behind the delete. Its text exists only in this window,
  // which is why closing must ask here.
  expect(pageUnsavedWork.isLostBy('close')).toBe(true);
  await removing.release();
  await expect.element(screen.getByText('每週五盤點')).toBeVisible();
});

// The body has neither a limit nor a usage, and the meter must still show a sensible number.
test('a Memory whose limit is missing in the response counts as full', async () => {
  const answer = { status: 200, body: { enabled: true, facts: [] } };
  const { screen } = await openApp({
    app: SettingsApp,
    at: '/settings/memory',
    seed: ['settings'],
    // Set before the app opens, because the tab reads the memory at once.
    prepare: (site) => site.disturb({ path: memoryEndpoints.read.path, answer }),
  });
  await expect.element(screen.getByTestId('memory-usage')).toHaveTextContent('已使用 100%');
});

test('a switch whose responses were lost may have been saved, until the next read shows what the site has stored', async () => {
  const { screen, site } = await openTab();
  const memory = screen.getByRole('button', { name: MEMORY_SWITCH_LABEL });
  await expect.element(memory).toHaveAttribute('aria-pressed', 'true');
  // There is no times here, so repeated requests lose their responses too.
  await site.disturb({ path: memoryEndpoints.turn.path, method: 'PATCH', loseResponse: true });
  // Holding the read keeps the app unsure, which gives the message time to be seen.
  const read = await site.hold(memoryEndpoints.read);
  await memory.click();
  await expect.element(screen.getByText(NO_RESPONSE_WORDS)).toBeVisible();
  await read.release();
  // The site had stored the change, so the read confirms the switch as off and the message goes.
  await expect.element(memory).toHaveAttribute('aria-pressed', 'false');
  await expect.element(screen.getByText(NO_RESPONSE_WORDS)).not.toBeInTheDocument();
});

// The first half saves without a change, the second loses the row under an open editor.
test('an unchanged fact is not saved, and text in one that another window has deleted is offered for copying', async () => {
  const { screen, site, fact, copied } = await openTab();
  await fact(2).getByRole('button', { name: '編輯' }).click();
  await fact(2).getByRole('button', { name: '儲存' }).click();
  await expect.element(fact(2).getByRole('textbox')).not.toBeInTheDocument();
  // An unchanged text would undo the change of another window.
  expect(await site.askedFor(memoryEndpoints.change)).toEqual([]);

  await fact(1).getByRole('button', { name: '編輯' }).click();
  await fact(1).getByRole('textbox').fill('報價含稅與運費');
  // Removed directly in the table, as another window would do it; this page does not know yet.
  await site.tables.memoryFacts.removeWhere({ number: 1 });
  // Deleting another fact brings the page up to date, and the row of fact 1 disappears with its
  // draft.
  await fact(3).getByRole('button', { name: '刪除' }).click();
  await expect.element(fact(1)).not.toBeInTheDocument();
  await screen.getByRole('button', { name: '複製內容' }).click();
  await expect.poll(() => copied).toEqual(['報價含稅與運費']);
});

// The focus is checked too, because each deleted row takes the pressed button with it.
test('facts that are deleted quickly are sent one after another, so that none comes back', async () => {
  const { screen, site, fact } = await openTab();
  // Held at the response, so the site has already deleted fact 3 while the page still waits.
  const first = await site.hold(memoryEndpoints.remove, { at: 'response' });
  const remove = (number: number) => fact(number).getByRole('button', { name: '刪除' }).click();
  await remove(3);
  await expect.element(fact(2).getByRole('button', { name: '編輯' })).toHaveFocus();
  await remove(2);
  await remove(1);
  await first.arrived();
  // Only fact 3 is gone. The deletes of 2 and 1 wait until the first one is answered.
  expect(await site.tables.memoryFacts.all()).toHaveLength(2);

  // Another window deletes the last fact before this one does.
  await site.tables.memoryFacts.removeWhere({ number: 1 });
  await first.release();
  await expect.element(screen.getByText('還沒有任何記憶')).toBeVisible();
  // No fact is left to take the focus, so it is in the add box.
  await expect.element(screen.getByRole('textbox', { name: '新增記憶' })).toHaveFocus();
});

// The order matters: the read is answered while fact 3 still exists, but that answer arrives after
// the delete has finished.
test('a delete that is still running when the tab opens again is not undone by an older read', async () => {
  const { screen, site, fact } = await openTab();
  const removal = await site.hold(memoryEndpoints.remove);
  await fact(3).getByRole('button', { name: '刪除' }).click();
  await removal.arrived();
  // Opening another tab removes the memory tab, so coming back starts a new read during the
  // delete.
  await screen.getByRole('button', { name: '程式開發' }).click();
  await expect.element(screen.getByRole('combobox')).toBeVisible();

  // Held at the response, so its list was made before the delete and still contains fact 3.
  const read = await site.hold(memoryEndpoints.read, { at: 'response' });
  await screen.getByRole('button', { name: '記憶', exact: true }).click();
  await read.arrived();
  await removal.release();
  await expect.element(fact(2)).toBeVisible();
  await read.release();

  // One more request gives the older response time to arrive.
  await site.tables.memoryFacts.all();
  await fact(1).getByRole('button', { name: '編輯' }).click();
  // Queried once without waiting, because a waiting check could pass after the fact had come back
  // for a moment.
  expect(fact(3).query()).toBeNull();
});

// One refusal is enough: the alert must go on 編輯, without a second request.
test('the error of a failed delete disappears when the fact is edited', async () => {
  const { screen, site, fact } = await openTab();
  await site.disturb({
    method: 'DELETE',
    path: memoryEndpoints.remove.path,
    times: 1,
    answer: { status: 500 },
  });
  await fact(1).getByRole('button', { name: '刪除' }).click();
  await expect.element(screen.getByRole('alert')).toBeVisible();
  await fact(1).getByRole('button', { name: '編輯' }).click();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});

// The switch goes back by itself, while the dialog stays open so that the person can try again.
test('if changing the switch fails it is reset, and if clearing fails the question stays', async () => {
  const { screen, site, fact } = await openTab();
  const toggle = screen.getByRole('button', { name: '使用記憶' });
  // Searched inside the dialog, because the button that opens it has the same name.
  const confirm = screen.getByRole('alertdialog').getByRole('button', { name: '清除全部記憶' });
  await expect.element(fact(1)).toBeVisible();

  await site.disturb({ path: '/settings/api/memory', times: 1, answer: { status: 500 } });
  await toggle.click();
  await expect.element(screen.getByRole('alert')).toHaveTextContent('儲存失敗，請再試一次。');
  // While the request ran, the switch showed the wanted state; after the refusal it shows the
  // stored one again.
  await expect.element(toggle).toHaveAttribute('aria-pressed', 'true');

  await site.disturb({ path: '/settings/api/memory/facts', times: 1, answer: { status: 500 } });
  await screen.getByRole('button', { name: '清除全部記憶' }).click();
  await confirm.click();
  await expect.element(screen.getByRole('alertdialog')).toHaveTextContent('儲存失敗，請再試一次。');
  // The refusal was set for one time only, so the second press in the same dialog succeeds.
  await confirm.click();
  await expect.element(screen.getByText('還沒有任何記憶')).toBeVisible();
});
