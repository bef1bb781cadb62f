/*
 * Tests the credentials tab in a real browser against a practice site, including lost answers,
 * late answers, failed reads and the offline state. openTab starts the app with a chosen way of
 * connecting and returns once the tab is usable. The tests then act through the locators below and
 * compare the screen with the site's tables and the requests it received. The first test also
 * covers two other tabs, which share the same failure message.
 */
import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { type PageConnect, PageConnectContext } from '@velmora/app-shared/credentials/page-connect-context';
import { credentialEndpoints } from '@velmora/core/credentials/credential-requests';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { comeBackToWindow } from '@velmora/test-kit/come-back-to-window';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { setOnline } from '@velmora/test-kit/set-online';
import { watchSecretTraces } from '@velmora/test-kit/secret-traces';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_CREDENTIALS } from '../../../../../practice-site/src/features/credentials/seeded-credentials';
import SettingsApp from '../../settings-app';

/**
 * The names match exactly, so that one label which is part of another does not find both. Rows are
 * the exception and match on contained text, because a row holds more than its name.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const link = (name: string) => page.getByRole('link', { name, exact: true });
const box = (name: string) => page.getByRole('textbox', { name, exact: true });
const row = (name: string) => page.getByRole('row').filter({ hasText: name });
const dialog = page.getByRole('dialog');
const expectClosed = () => expect.element(dialog).not.toBeInTheDocument();

async function openTab(pageConnect: PageConnect, options: Partial<OpenAppOptions> = {}) {
  // Assigned when App renders, which happens inside openApp. That is why callers get a function
  // that reads it and not the value itself.
  let cache!: QueryClient;
  function App() {
    cache = useQueryClient();
    return (
      <PageConnectContext value={pageConnect}>
        <SettingsApp />
      </PageConnectContext>
    );
  }
  const opened = await openApp({
    app: App,
    at: '/settings/credentials',
    seed: ['credentials', 'gitHub'],
    ...options,
  });
  // The add button is enabled only after the places are read, so the tests can press buttons right
  // away.
  await expect.element(button('＋ 新增憑證')).toBeEnabled();
  return { ...opened, cache: () => cache };
}

test.each(['credentials', 'variables', 'chat-channels'])(
  'while the site is down, one message of /settings/%s tells so, and its button reads everything again',
  async (tab) => {
    let mend!: () => Promise<unknown>;
    const { screen } = await openApp({
      app: (
        <PageConnectContext value="connect-dialog">
          <SettingsApp />
        </PageConnectContext>
      ),
      at: `/settings/${tab}`,
      // The failure is set up before the app opens, so even the first reads fail. The start-up
      // request is excepted, because the app has to start before a tab can show anything. The void
      // discards the value of the assignment, while mend keeps the function that ends the failure.
      prepare: async (site) =>
        void (mend = await site.disturb({ except: '/workspace/api/start-up', answer: { status: 503 } })),
    });
    // The locator has to match a single element for its text to be checked, so a second alert in
    // the main area would fail the test.
    const alert = screen.getByRole('main').getByRole('alert');
    await expect.element(alert).toHaveTextContent('載入清單失敗，請再試一次。');
    await expect.element(screen.getByRole('button', { name: /^＋/ }).last()).toBeDisabled();
    await mend();
    await button('再試一次').click();
    await expect.element(screen.getByRole('button', { name: /^＋/ }).last()).toBeEnabled();
    await expect.element(alert).not.toBeInTheDocument();
  },
);

test('a secret is sent once, for the kind that the person sees, and is stored nowhere afterwards', async () => {
  const { site, store, cache, connect } = await openTab('site-page');
  await connect();
  // The watcher starts before anything is typed, and it is given both the store and the query
  // cache.
  const tracesOf = watchSecretTraces(store, cache);
  await button('＋ 新增憑證').click();
  await userEvent.keyboard('書商金鑰');
  await box('標頭名稱').fill('X-Key');
  await box('金鑰').click();
  await userEvent.keyboard('first-hush');
  // This shows that the watcher does find a secret that is on the page. Without it, the empty
  // result at the end could also come from a watcher that finds nothing.
  expect(await tracesOf('first-hush')).toContain('page');
  await expectAccessible();

  // Changing the kind has to empty the key, or the first secret would be sent as a key of the
  // other kind.
  await page.getByRole('combobox', { name: '憑證種類' }).click();
  await page.getByRole('option', { name: 'Gemini 金鑰' }).click();
  await expect.element(box('金鑰')).toHaveValue('');
  await box('金鑰').click();
  await userEvent.keyboard('second-hush');
  await page.getByRole('tab', { name: '權限' }).click();
  await expect.element(dialog).toHaveTextContent('所有私人 AI Agent');

  // The site stores the credential but its answer is lost. The form still has to close and the
  // list has to show the new row.
  await site.disturb({ method: 'POST', loseResponse: true, times: 1 });
  await button('儲存').click();
  await expectClosed();
  await expect.element(row('書商金鑰')).toHaveTextContent('Gemini 金鑰');
  const made = await site.tables.credentials.where({ name: '書商金鑰' });
  // The array must have exactly one element, so a request that was repeated and stored twice would
  // fail here.
  expect(made).toMatchObject([{ type: 'gemini', data: { key: 'second-hush' } }]);
  // The word is part of both secrets, so neither the discarded nor the saved one may remain. It is
  // polled because the traces may disappear a moment after the form.
  await expect.poll(() => tracesOf('hush')).toEqual([]);
});

test('a form whose kinds of credentials could not be read gets them once the connection is back', async () => {
  let mend!: () => Promise<unknown>;
  await openTab('site-page', {
    prepare: async (site) =>
      void (mend = await site.disturb({ path: credentialEndpoints.kinds.path, answer: { status: 503 } })),
  });
  await button('＋ 新增憑證').click();
  await expect.element(dialog.getByRole('alert')).toBeVisible();
  await userEvent.keyboard('書商金鑰');
  await mend();
  // Going offline and online again is the only trigger for the new read, as nobody presses a
  // button. The name typed before it must survive when the missing fields appear.
  setOnline(false);
  setOnline(true);
  await expect.element(box('標頭名稱')).toBeVisible();
  await expect.element(box('名稱')).toHaveValue('書商金鑰');
});

test('a save that ends after its form was closed does not change the next form', async () => {
  const { site } = await openTab('site-page');
  await button('編輯 出版社 API').click();
  await box('名稱').fill('出版社的金鑰');
  // Holding the save makes the order certain: the form is closed, and others are opened, while the
  // request is still under way.
  const held = await site.hold(credentialEndpoints.save);
  await button('儲存').click();
  await held.arrived();
  await button('取消').click();
  // If the form is opened again during its save, it must not save the old name.
  await button('編輯 出版社 API').click();
  // Saved without any typing, so the name that is sent shows what the reopened form started with.
  await button('儲存').click();
  await button('取消').click();
  // A form for another credential is open and partly edited when the held save ends. Its text must
  // stay as typed.
  await button('編輯 店長信箱').click();
  await box('名稱').click();
  await userEvent.keyboard('{End}二');
  await held.release();
  await expect.element(row('出版社的金鑰')).toBeInTheDocument();
  await expect.element(box('名稱')).toHaveValue('店長信箱二');
  // Both requests carry the new name and nothing else, which shows that only changed fields are
  // sent. The check after this one makes sure that the stored data, which was not sent, is still
  // there.
  await expect
    .poll(async () => (await site.askedFor(credentialEndpoints.save)).map(({ body }) => body))
    .toEqual([{ name: '出版社的金鑰' }, { name: '出版社的金鑰' }]);
  expect((await site.tables.credentials.get(SEEDED_CREDENTIALS.publisher))!.data).toMatchObject({
    name: 'X-Shop-Key',
  });

  // An error after the form was closed is shown in a toast.
  const refused = await site.hold(credentialEndpoints.save);
  await button('儲存').click();
  await refused.arrived();
  await button('取消').click();
  // The credential is removed while its save is held, so the released request is refused because
  // it no longer exists.
  await site.tables.credentials.remove(SEEDED_CREDENTIALS.mail);
  await refused.release();
  await expect.element(page.getByText('找不到這個憑證')).toBeVisible();
});

test('connecting only opens a new window, and the list shows the new account when the person returns', async () => {
  const { site } = await openTab('site-page');
  const opened: unknown[][] = [];
  // Records where a link would lead and keeps the browser from following it, which would leave the
  // test page. The click can land on an element inside the link, so the nearest link around it is
  // looked up.
  const note = (event: MouseEvent) => {
    const followed = (event.target as Element).closest('a');
    if (!followed) return;
    event.preventDefault();
    opened.push([followed.href, followed.target]);
  };
  window.addEventListener('click', note);
  // Reconnecting from a row calls window.open and follows no link, so it is recorded separately.
  // Only the address and the target are kept, to match the entries made for links.
  const openWindow = vi.spyOn(window, 'open').mockImplementation((...given) => {
    opened.push(given.slice(0, 2));
    return null;
  });
  onTestFinished(() => {
    window.removeEventListener('click', note);
    openWindow.mockRestore();
  });

  await link('＋ 連結 GitHub').click();
  await link('＋ 連結粉專').click();
  await button('重新連結 yijun-lin').click();
  await button('編輯 yijun-lin').click();
  await expect.element(dialog).toHaveTextContent('種類：GitHub 帳號（不能改）');
  await link('重新連結').click();
  const sitePage = [`${site.address}/settings/credentials`, '_blank'];
  // Four ways lead to the same page in a new window: the two links above the table, the action in
  // the row and the link in the form.
  expect(opened).toEqual([sitePage, sitePage, sitePage, sitePage]);
  await userEvent.keyboard('{Escape}');

  // The table is changed directly, so the app cannot know of it. Only coming back to the window
  // can make the list read again.
  await site.tables.credentials.patch('github-lin', { name: '新連結的帳號' });
  comeBackToWindow();
  await expect.element(row('新連結的帳號')).toBeVisible();
});

test('the Brand of a Facebook page is saved only if it is valid, and offline no credential can be added', async () => {
  const { site } = await openTab('site-page');
  await button('編輯 港邊書店').click();
  const brand = box('品牌貼文風格');
  // Three cases in turn: a blank brand disables saving, "Harbour" is refused on Enter because of
  // its capital letter and keeps the focus, and " harbour " is accepted and stored as "harbour"
  // without the spaces.
  await brand.fill(' ');
  await expect.element(button('儲存')).toBeDisabled();
  await brand.fill('Harbour');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toHaveTextContent('只能用小寫英文、數字和 -');
  await expect.element(brand).toHaveFocus();
  await userEvent.keyboard('{Control>}a{/Control} harbour {Enter}');
  await expectClosed();
  expect((await site.tables.credentials.get(SEEDED_CREDENTIALS.page))!.brand).toBe('harbour');

  setOnline(false);
  await expect.element(button('＋ 新增憑證')).toBeDisabled();
});
