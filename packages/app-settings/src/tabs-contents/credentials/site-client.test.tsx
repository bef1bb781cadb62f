/*
 * Opens the whole settings app under a `connect-dialog` context and checks the two flows that stay
 * on the page there. The first test follows the addresses that the Google and Facebook dialogs
 * build, then the hints shown after a return from connecting. The second replaces Google's picker
 * with a fake that records calls, and drives it through opening, picking, reopening and a refused
 * token. The practice site supplies the seeded accounts and projects, and `disturb` sets the
 * answers that the picker flow receives.
 */
import { PageConnectContext } from '@velmora/app-shared/credentials/page-connect-context';
import { drivePickerEndpoint } from '@velmora/core/credentials/drive-picker';
import type { GooglePicker } from '@velmora/core/platform/google-picker';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_CREDENTIALS } from '../../../../../practice-site/src/features/credentials/seeded-credentials';
import SettingsApp from '../../settings-app';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';

// These tests are for a client that runs on the site's own pages. There, accounts are connected and files picked on the
// same page.

const button = (name: string) => page.getByRole('button', { name, exact: true });
const link = (name: string) => page.getByRole('link', { name, exact: true });
/**
 * `new URL` without a base throws on a relative address, so this also requires the link's `href`
 * to be absolute.
 */
const startOf = async (name: string) => new URL((await link(name).findElement()).getAttribute('href')!);

/**
 * The options are spread last, so a test can replace the seed or add a platform.
 */
const openTab = (at: string, options: Partial<OpenAppOptions> = {}) =>
  openApp({
    app: (
      <PageConnectContext value="connect-dialog">
        <SettingsApp />
      </PageConnectContext>
    ),
    at,
    seed: ['credentials'],
    ...options,
  });

/**
 * Works for both the Google and the Facebook dialog, as the field has the same label in each. A
 * dialog must be open.
 */
async function choosePlace(name: string) {
  await page.getByRole('combobox', { name: '連結到' }).click();
  await page.getByRole('option', { name }).click();
}

// The address carries both hints and an unrelated parameter, so the end of the test can prove that
// following one link removes just its own mark.
test('a connection starts with the chosen place and services', async () => {
  const { router } = await openTab('/settings/credentials?install=github&google=retired-grant&other=1#x');
  await expect.element(page.getByText('還沒有開放任何儲存庫')).toBeVisible();
  await button('＋ 連結 Google').click();
  await expect.element(page.getByText('連結成私人的帳號')).toBeVisible();
  await expectAccessible();
  // The services start checked, so one click on each clears them all. The start control is then a
  // disabled button. Once a service is checked again, it is found as a link with an address.
  const services = ['雲端硬碟', '行事曆', 'Gmail'];
  for (const name of services) await page.getByRole('checkbox', { name }).click();
  await expect.element(page.getByText('至少勾選一項服務。')).toBeVisible();
  await expect.element(button('用 Google 連結')).toBeDisabled();
  await page.getByRole('checkbox', { name: '行事曆' }).click();
  await choosePlace('港邊書店');
  // The note belongs to private places, so it must go when a project is chosen.
  await expect.element(page.getByText('連結成私人的帳號')).not.toBeInTheDocument();
  const start = await startOf('用 Google 連結');
  expect([start.searchParams.get('place'), start.searchParams.getAll('services[]')]).toEqual([
    SEEDED_PROJECTS.harbour,
    ['calendar'],
  ]);
  // Closes the Google dialog, so that the button for pages in the tab behind it can be used.
  await userEvent.keyboard('{Escape}');

  await button('＋ 連結粉專').click();
  await choosePlace('中庭改造');
  expect((await startOf('用 Facebook 連結')).searchParams.get('place')).toBe(SEEDED_PROJECTS.atrium);
  await userEvent.keyboard('{Escape}');

  // The browser would open the link in a new tab.
  window.addEventListener('click', (event) => event.preventDefault(), { once: true });
  await link('在 GitHub 選擇儲存庫').click();
  await expect.element(page.getByText('還沒有開放任何儲存庫')).not.toBeInTheDocument();
  await expect.element(link('到 Google 移除舊的授權')).toBeVisible();
  // `install=github` is gone, while the Google hint, `other=1` and the hash survive.
  const { search, hash } = router.state.location;
  expect([search, hash]).toEqual(['?google=retired-grant&other=1', '#x']);
});

test('the window for picking files of a Google account opens on the same page, at once and again with the button', async () => {
  // Receives the callback that the app registers, so the test can report a pick as Google's window
  // would.
  let handle = (_data: unknown) => {};
  let shown = 0;
  // Every property read gives a function that returns the builder again, so a chain of any setters
  // works without listing them. Just `setCallback` and `setVisible` leave a trace.
  const builder: object = new Proxy(
    {},
    {
      get: (_, name) => (given: unknown) => {
        if (name === 'setCallback') handle = given as typeof handle;
        if (name === 'setVisible') shown += 1;
        return builder;
      },
    },
  );
  const google = {
    // It has to be a plain function: an arrow function cannot be called with `new`. Since it
    // returns an object, `new` yields the shared builder.
    DocsView: function DocsView() {
      return builder;
    },
    PickerBuilder: function PickerBuilder() {
      return builder;
    },
    ViewId: {},
    Feature: {},
    Action: { PICKED: 'picked' },
    Response: { ACTION: 'action', DOCUMENTS: 'docs' },
    Document: { ID: 'id', NAME: 'name' },
  } as unknown as GooglePicker;

  const { site, path } = await openTab('/settings/credentials', {
    platform: { drivePicking: { origin: () => 'https://site.test', load: async () => google } },
  });
  const picker = { token_url: '/token', api_key: 'key', project_number: '1' };
  const answer = { state: 'open', account: 'yijun.lin@gmail.example', file: null, picker };
  await site.disturb({ path: drivePickerEndpoint.path, answer: { status: 200, body: answer } });
  // The test opens the picker three times, and each opening needs a token. The first two get one
  // and the third gets the 409, which must turn the screen to its reconnect text.
  await site.disturb({ path: '/token', times: 2, answer: { status: 200, body: { access_token: 'once' } } });
  await site.disturb({ path: '/token', answer: { status: 409 } });

  await button('編輯 yijun.lin@gmail.example').click();
  await link('選擇雲端硬碟檔案').click();
  await expect.poll(path).toBe(`/settings/credentials/google/${SEEDED_CREDENTIALS.google}/drive-picker`);
  // No button was pressed yet: the window opens by itself once the screen is ready.
  await expect.poll(() => shown).toBe(1);
  // The keys and the action value are those defined in the fake `Response`, `Document` and
  // `Action` above.
  handle({ action: 'picked', docs: [{ id: '1', name: '報價單' }] });
  await expect.element(page.getByRole('listitem').filter({ hasText: '報價單' })).toBeVisible();
  await expectAccessible();
  await button('再選其他檔案').click();
  await expect.poll(() => shown).toBe(2);

  await button('再選其他檔案').click();
  await expect.element(page.getByText('需要重新連結')).toBeVisible();
  // The picked list belongs to the open state, so it disappears with the picking button.
  await expect.element(page.getByText('報價單')).not.toBeInTheDocument();
  await userEvent.click(link('憑證'));
  await expect.poll(path).toBe('/settings/credentials');
});
