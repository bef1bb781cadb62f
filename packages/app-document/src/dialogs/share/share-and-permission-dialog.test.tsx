/*
 * Runs the sharing and permission dialog inside the whole document app against a test site. The
 * tests act through the screen and then compare it with the requests the site received and the
 * rows it stored. Many of them hold a request back, which fixes the order between an answer and a
 * click that closes the dialog. Others make the site answer with an error a single time, so that
 * the next try succeeds.
 */
import { openApp } from '@velmora/test-kit/apps/open-app';
import { button, chooseInMenu } from '@velmora/test-kit/document/page-controls';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { SEEDED_PAGES } from '@velmora/test-kit/site/document';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { expect, onTestFinished, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import DocumentApp from '../../document-app';

const { notes, stock, wages, readOnly, plants } = SEEDED_PAGES;
/**
 * Saving uses the same path as reading the permissions, so the method is needed to tell the two
 * apart.
 */
const SAVE = { method: 'PUT', path: pageEndpoints.readPermissions.path };

async function open(id: string) {
  const app = await openApp({ app: DocumentApp, at: `/document/${id}`, seed: ['document'] });
  await button('分享與權限').click();
  const saves = async () => (await app.site.askedFor(SAVE)).map(({ body }) => body);
  // `row` and `saves` are functions because the table and the request log change during a test.
  // Each call looks again.
  return { ...app, saves, row: () => app.site.tables.document_pages.get(id) };
}

const box = () => screen.getByRole('dialog', { name: '分享與權限' });
const tab = (name: string) => box().getByRole('tab', { name });
const linkInput = () => screen.getByTestId('share-slug-input');
const publicSwitch = () => screen.getByTestId('share-public');
const ownList = () => box().getByLabelText('允許自訂權限');
const closeButton = () => screen.getByTestId('share-close');

test('closing waits for the link that was typed last, which becomes the address', async () => {
  const { site, path } = await open(notes);
  // Holding the answer makes the wait visible: the dialog must still be there after Escape while
  // the request is on its way.
  const held = await site.hold(pageEndpoints.setSlug);
  await linkInput().fill('my-notes');
  await userEvent.keyboard('{Escape}');
  await held.arrived();
  await expect.element(box()).toBeVisible();
  await held.release();
  await expect.element(box()).not.toBeInTheDocument();
  await expect.poll(path).toBe('/document/my-notes');
});

test('a refused link keeps the dialog open once, and can be copied after that', async () => {
  const lost: unknown[] = [];
  // `onLostWords` returns the function that unsubscribes, and it runs when the test finishes, so
  // later tests do not add to this array.
  onTestFinished(pageUnsavedWork.onLostWords((...told) => void lost.push(told)));
  const { row, site } = await open(notes);
  // Without this, the refusal could arrive before Escape, which would then close the dialog.
  const held = await site.hold(pageEndpoints.setSlug);
  await linkInput().fill('handbook');
  await userEvent.keyboard('{Escape}');
  await held.arrived();
  await held.release();
  await expect.element(screen.getByTestId('share-slug-error')).toBeVisible();
  await expectAccessible();
  await closeButton().click();
  await expect.element(box()).not.toBeInTheDocument();
  expect((await row())?.slug).toBeFalsy();
  // The second close gives the text up instead of trying forever. The text and the reason for the
  // refusal are reported once, so the user can still get the words back.
  expect(lost).toEqual([['handbook', '這個連結已經有人使用。']]);
});

test('公開分享 is saved at once, names the page that it changes, and is reset after an error', async () => {
  const { site } = await open(stock);
  await expect.element(box()).toHaveTextContent('本設定將同步更改「門市手冊」的公開分享設定');
  await site.disturb({ path: pageEndpoints.setPublic.path, times: 1, answer: { status: 500 } });
  await publicSwitch().click();
  await expect.element(screen.getByTestId('share-public-error')).toHaveTextContent('存不起來');
  // This press also proves the reset. Had the switch stayed on after the error, pressing it would
  // ask for off, and `public_at` would remain empty.
  await publicSwitch().click();
  await expect
    .poll(async () => (await site.tables.document_pages.get(SEEDED_PAGES.handbook))?.public_at)
    .toBeTruthy();
});

test('a reader sees only 分享, and 權限 is not read', async () => {
  const { site } = await open(readOnly);
  await expect.element(box()).toHaveTextContent('沒有自訂連結');
  await expect.element(publicSwitch()).toBeDisabled();
  // The missing tab alone would not show that the permissions were left unread, so the request log
  // is checked as well.
  expect([tab('權限').query(), await site.askedFor(pageEndpoints.readPermissions)]).toEqual([null, []]);
});

test('an editor can see the list but not save it', async () => {
  await open(plants);
  await tab('權限').click();
  await expect.element(screen.getByTestId('permission-row')).toHaveTextContent('林怡君');
  expect([button('儲存').query(), ownList().query()]).toEqual([null, null]);
});

test.each([
  ['gets a list of its own', stock, { follows: false, grants: expect.arrayContaining([expect.anything()]) }],
  ["takes its parent's list again", wages, { follows: true }],
])('with 允許自訂權限 a page %s', async (_name, id, body) => {
  const { saves, row } = await open(id);
  await tab('權限').click();
  await ownList().click();
  // Waits until the switch has taken effect before saving. For stock the note about 門市手冊 has to
  // go, and for wages it has to appear.
  await expect.poll(() => box().element().textContent.includes('沿用「門市手冊」')).toBe(body.follows);
  await expectAccessible();
  await button('儲存').click();
  await expect.element(box()).not.toBeInTheDocument();
  // The stored flag must agree with the body that was sent: `follows: false` is stored as 0 and
  // `follows: true` as 1.
  expect([await saves(), (await row())?.inherits]).toEqual([[body], Number(body.follows)]);
});

test('儲存 asks first if a person was picked but not added to the list', async () => {
  const { asked, saves } = await open(wages);
  await tab('權限').click();
  const candidate = screen.getByTestId('permission-manage-candidate');
  await candidate.click();
  await screen.getByRole('option').first().click();
  // The expected name is read from the field, so the test does not depend on which candidate comes
  // first.
  const name = ((await candidate.findElement()) as HTMLInputElement).value;
  await button('儲存').click();
  await expect
    .poll(() => asked.map(({ question }) => question))
    .toEqual([expect.stringContaining(`「${name}」`)]);
  // Declining the question must leave the dialog open and send nothing.
  asked[0]!.answer(false);
  await expect.element(box()).toBeVisible();
  expect(await saves()).toEqual([]);
});

test('moving the page tree asks first, and an error keeps the dialog and its choices', async () => {
  const { site, saves } = await open(notes);
  await tab('權限').click();
  await screen.getByTestId('permission-place-pick').click();
  await screen.getByRole('option', { name: '港邊書店' }).click();
  await button('儲存').click();
  await screen.getByTestId('permission-move-no').click();
  expect(await saves()).toEqual([]);

  // `times: 1` limits the refusal to the first save. The place is not picked again before the
  // second save, which therefore succeeds only if the dialog kept the choice.
  await site.disturb({ ...SAVE, times: 1, answer: { status: 422, body: { message: '專案已經滿了。' } } });
  await button('儲存').click();
  await button('變更').click();
  await expect.element(box().getByRole('alert')).toHaveTextContent('專案已經滿了。');
  await button('儲存').click();
  await button('變更').click();
  await expect
    .element(screen.getByRole('navigation', { name: '頁面路徑' }))
    .toHaveTextContent('港邊書店/我的筆記');
});

test('a save that ends after the dialog was closed does not close the next one', async () => {
  const { site, row } = await open(wages);
  const held = await site.hold(SAVE);
  await tab('權限').click();
  await ownList().click();
  await button('儲存').click();
  await expect.element(button('儲存中…')).toBeDisabled();
  // Cancelling closes the dialog but does not take the request back, and the check of `inherits`
  // below confirms that the change was stored.
  await button('取消').click();
  await chooseInMenu('版本紀錄');
  const tokenAsks = async () => (await site.askedFor({ path: '/api/sync/token' })).length;
  const before = await tokenAsks();
  await held.release();
  // A new request for a sync token shows that the app has reacted to the finished save. Checking
  // for the history dialog earlier could pass before a wrong close had a chance to happen.
  await expect.poll(tokenAsks).toBeGreaterThan(before);
  expect((await row())?.inherits).toBe(1);
  await expect.element(screen.getByRole('dialog', { name: '版本紀錄' })).toBeVisible();
});

test.for([
  {
    setting: '公開分享',
    sent: pageEndpoints.setPublic,
    change: () => publicSwitch().click(),
    close: closeButton,
  },
  {
    setting: '權限',
    sent: SAVE,
    // Unlike the 公開 switch, which saves when it is pressed, a permission change is sent only with
    // 儲存.
    async change() {
      await tab('權限').click();
      await ownList().click();
      await button('儲存').click();
    },
    close: () => button('取消'),
  },
])('a change of $setting that is refused after the dialog was closed is told', async (row) => {
  const { site } = await open(wages);
  const held = await site.hold(row.sent);
  await site.disturb({ path: row.sent.path, method: 'PUT', times: 1, answer: { status: 500 } });
  await row.change();
  // The request must reach the site before the dialog closes. The refusal then arrives with no
  // dialog left to show it, so the message has to appear elsewhere and name the setting.
  await held.arrived();
  await row.close().click();
  await expect.element(box()).not.toBeInTheDocument();
  await held.release();
  await expect.element(screen.getByText(`「${row.setting}」：存不起來`)).toBeVisible();
});
