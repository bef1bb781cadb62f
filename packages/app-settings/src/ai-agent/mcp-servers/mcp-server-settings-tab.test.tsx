/*
 * Tests the MCP tab of the settings in a browser, from the address to the tables of a simulated
 * site. Each test opens the app through `openTab`, acts by visible names, and then compares the
 * page, the address and the stored rows. Many tests hold a request with `site.hold`, act while it
 * is pending, and release it, which makes the order of a race certain. `asked` collects the
 * questions about unsaved changes, and a test answers them by hand.
 */
import { mcpServerEndpoints } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { setOnline } from '@velmora/test-kit/set-online';
import { SEEDED_MCP_SERVERS } from '@velmora/test-kit/site/mcp-servers';
import { expect, onTestFinished, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import SettingsApp from '../../settings-app';

const { list, create, update, remove } = mcpServerEndpoints;
const { materials, weather } = SEEDED_MCP_SERVERS;

/**
 * The open tab is part of the address: without a second argument, `at(weather)` ends in `/basic`.
 */
const at = (id: string, pane = 'basic') => `/settings/mcp/${id}/${pane}`;
const openTab = (path: string, options: Partial<OpenAppOptions> = {}) =>
  openApp({ app: SettingsApp, at: path, seed: ['settings', 'mcp-servers'], ...options });

const box = (name: string) => screen.getByRole('textbox', { name, exact: true });
/**
 * Exact, because '儲存' would otherwise also match the button '儲存中…' of a running save.
 */
const button = (name: string) => screen.getByRole('button', { name, exact: true });
const pane = (name: string) => screen.getByRole('tab', { name });
/**
 * Matches a part of the text, so `row('磁磚')` also finds a row named '磁磚型錄'. The helpers return
 * locators, which look again at each use, so they can be made before the row exists.
 */
const row = (name: string) => screen.getByTestId('mcp-server-row').filter({ hasText: name });
const group = (title: string) => screen.getByTestId('mcp-server-group').filter({ hasText: title });
const errorLine = () => screen.getByTestId('mcp-server-form-error');

/**
 * For the pickers that show their options after a click.
 */
async function choose(testId: string, option: string) {
  await screen.getByTestId(testId).click();
  await screen.getByRole('option', { name: option }).click();
}

test('a server can be connected, its form keeps text that was typed during the save, and it can be deleted', async () => {
  const { site, path, asked, router } = await openTab('/settings/mcp');
  // The text of a row is its name followed directly by its note, so this also checks that the
  // server is shown as disabled.
  await expect.element(group('私人')).toHaveTextContent('天氣預報已停用');
  await screen.getByTestId('create-mcp-server').click();
  await box('名稱').fill('建材型錄');
  // A name alone is not enough: the address of the server is still empty.
  await expect.element(button('儲存')).toBeDisabled();
  await box('伺服器網址').fill('https://tiles.example:8443/mcp');
  await box('Service Token').fill('s3cret');
  await button('新增一列').click();
  // The value comes before the name on purpose, so the row must survive while it has no name. The
  // spaces around the name below must be gone in the stored headers.
  await box('值').fill('1');
  await box('Header').fill(' X-Team ');
  await expectAccessible();
  await button('儲存').click();
  // The name is already taken, so the site refuses the save. The typed token must still be there,
  // or the user would have to find it again.
  await expect.element(errorLine()).toHaveTextContent('已經有同名的 MCP 伺服器。');
  await expect.element(box('Service Token')).toHaveValue('s3cret');

  const held = await site.hold(create);
  await box('名稱').fill('磁磚');
  await userEvent.keyboard('{Enter}');
  await held.arrived();
  // Typed while the save is pending. The caret ends up between A and C, so the B that is typed
  // after the response gives '磁磚ABC' only if the response has moved neither the focus nor the
  // caret.
  await userEvent.keyboard('AC{ArrowLeft}');
  await held.release();
  await expect.element(row('磁磚')).toHaveAttribute('aria-current', 'true');
  await expect.element(screen.getByText('已經存了一組 Service Token。')).toBeVisible();
  await userEvent.keyboard('B');
  await expect.element(box('名稱')).toHaveValue('磁磚ABC');
  // After the save the token box is empty, and the text about a stored token takes its place.
  await expect.element(box('Service Token')).toHaveValue('');
  // The stored name is '磁磚', because the letters were typed after the request had been sent.
  const made = (await site.tables.mcpServers.find({ name: '磁磚' }))!;
  expect([path(), made.headers]).toEqual([at(made.id), { 'X-Team': '1' }]);
  // The token must not be left in the browser's storage.
  expect(JSON.stringify([localStorage, sessionStorage])).not.toContain('s3cret');

  await row('天氣預報').click();
  await expect.poll(() => asked).toHaveLength(1);
  // The letters ABC are not saved, so leaving asks. The answer false stays on this server, which
  // is then deleted.
  asked.pop()!.answer(false);
  await button('刪除').click();
  await screen.getByRole('alertdialog').getByRole('button', { name: '刪除' }).click();
  await expect.element(row('磁磚')).not.toBeInTheDocument();
  // The pressed delete button is gone, so the focus needs a new place: the last button in the list
  // panel.
  await expect.element(screen.getByTestId('settings-list-panel').getByRole('button').last()).toHaveFocus();
  // The address of the deleted server is replaced, so going back does not lead to it. `asked` is
  // empty because the deletion asked no question about the unsaved letters.
  expect([path(), router.state.historyAction, asked]).toEqual(['/settings/mcp', 'REPLACE', []]);
});

// Each case names the sign that its late response has arrived: the renamed row, or a button that
// appears. Without waiting for it, the checks that follow could pass too early.
test.each([
  { name: '新型錄', told: row('新型錄') },
  { name: '書店庫存', told: button('複製內容') },
])(
  'leaving during a save as $name asks nothing, and its late response does not change the next form',
  async ({ name, told }) => {
    const { site, asked, path } = await openTab(at(materials));
    const held = await site.hold(update);
    await box('名稱').fill(name);
    await button('儲存').click();
    await held.arrived();
    await row('天氣預報').click();
    await expect.element(box('名稱')).toHaveValue('天氣預報');
    // Typed into the next form before the old response arrives, so a response that reaches the
    // wrong form would show here.
    await box('伺服器網址').fill('https://typed.example:1');
    await box('Service Token').fill('typed');

    await held.release();
    await expect.element(told).toBeVisible();
    await expect.element(box('伺服器網址')).toHaveValue('https://typed.example:1');
    await expect.element(box('Service Token')).toHaveValue('typed');
    await expect.element(errorLine()).not.toBeInTheDocument();

    await pane('權限').click();
    await button('偏好').click();
    // The one question comes from leaving the tab with typed text. Neither leaving during the save
    // nor changing to the permissions has asked.
    expect([asked.length, path()]).toEqual([1, at(weather, 'permission')]);
    asked[0]!.answer(false);
    await pane('基本').click();
    await expect.element(box('Service Token')).toHaveValue('typed');
  },
);

test('a header value that has no name yet stays while another tab is open, and is not lost without a question', async () => {
  const { asked, site } = await openTab(at(weather));
  await button('新增一列').click();
  await box('值').last().fill('Bearer 123');
  await pane('權限').click();
  await pane('基本').click();
  await expect.element(box('值').last()).toHaveValue('Bearer 123');
  await row('建材型錄').click();
  await expect.poll(() => asked).toHaveLength(1);
  asked[0]!.answer(false);

  // No save sends a value without a name, so a running save does not make it safe either.
  const held = await site.hold(mcpServerEndpoints.update);
  await box('名稱').fill('氣象');
  await button('儲存').click();
  await held.arrived();
  await row('建材型錄').click();
  // The second question shows that a running save does not count the value as saved.
  await expect.poll(() => asked).toHaveLength(2);
  await held.release();
});

test('a new server whose response was lost is not created twice', async () => {
  const { site } = await openTab('/settings/mcp');
  await screen.getByTestId('create-mcp-server').click();
  await box('名稱').fill('磁磚');
  await box('伺服器網址').fill('https://tiles.example:8443/mcp');
  // The site carries out the request, but its response is lost once. The form therefore cannot
  // know from the first attempt that the server exists.
  await site.disturb({ method: 'POST', path: create.path, loseResponse: true, times: 1 });
  await button('儲存').click();
  await expect.element(row('磁磚')).toHaveAttribute('aria-current', 'true');
  await box('名稱').fill('磁磚型錄');
  await button('儲存').click();
  await expect.element(row('磁磚型錄')).toHaveAttribute('aria-current', 'true');
  // The new server is the fourth. A second creation would make it five.
  expect(await site.tables.mcpServers.all()).toHaveLength(4);
});

test('a save that ends after the tab was left opens nothing', async () => {
  const { site, path } = await openTab(at(materials));
  const held = await site.hold(update);
  // Nothing was changed, and the save still sends a request, which this test needs to hold.
  await button('儲存').click();
  await held.arrived();
  await button('記憶').click();
  await expect.element(box('新增記憶')).toBeVisible();
  await held.release();
  await button('MCP').click();
  await expect.element(row('建材型錄')).toBeVisible();
  // The late response must not bring back the address of the server that was saved.
  expect(path()).toBe('/settings/mcp');
});

test('a new server that is discarded leaves nothing in the form of the one that was created before it', async () => {
  const { path, asked, site } = await openTab('/settings/mcp');
  await screen.getByTestId('create-mcp-server').click();
  await box('名稱').fill('磁磚');
  await box('伺服器網址').fill('https://tiles.example/mcp');
  await button('儲存').click();
  await expect.element(row('磁磚')).toHaveAttribute('aria-current', 'true');
  // Waits until the first save is over, so that the next form does not begin during it.
  await expect.element(screen.getByText('已儲存')).toBeVisible();
  const made = (await site.tables.mcpServers.find({ name: '磁磚' }))!;

  await screen.getByTestId('create-mcp-server').click();
  await expect.element(box('名稱')).toHaveValue('');
  await box('名稱').fill('不要了');
  await box('Service Token').fill('s3cret');
  await row('磁磚').click();
  await expect.poll(() => asked).toHaveLength(1);
  // The answer true discards the draft, so neither its name nor its token may show up in the form
  // that opens next.
  asked[0]!.answer(true);
  await expect.poll(path).toBe(at(made.id));
  await expect.element(box('名稱')).toHaveValue('磁磚');
  await expect.element(box('Service Token')).toHaveValue('');
});

test('a save restores no removed permission, and keeps the stored token', async () => {
  const { site, path, asked } = await openTab(at(materials, 'permission'));
  const listId = `mcp-server:${materials}`;
  const stored = async () => (await site.tables.grantLists.get(listId))!.grants;
  await expect.element(button('移除 吳思穎')).toBeVisible();
  const withoutWu = (await stored()).filter(({ id }) => id !== 'wu');
  // Changes the table directly, as if somebody else had removed the permission. The open form
  // still shows 吳思穎 and does not know of it.
  await site.tables.grantLists.patch(listId, { grants: withoutWu });

  const held = await site.hold(update);
  await button('儲存').click();
  await expect.element(button('移除 吳思穎')).toBeDisabled();
  await held.release();
  await expect.poll(path).toBe(at(materials));
  // The permissions were not touched in the form, so the save must not write back the old list
  // that it still shows.
  expect(await stored()).toEqual(withoutWu);
  // The token box was empty during the save, which means that the token is kept and not deleted.
  expect(await site.tables.mcpServers.get(materials)).toMatchObject({ hasToken: true });

  await pane('權限').click();
  await button('移除 陳柏翰').click();
  await button('儲存').click();
  await expect.poll(path).toBe(at(materials));
  expect(await stored()).toEqual([]);
  await row('天氣預報').click();
  await expect.poll(path).toBe(at(weather));
  expect(asked).toEqual([]);
});

test('a tab that is opened again waits for a running save, and then shows the new permissions', async () => {
  const { site, router, path } = await openTab(at(materials, 'permission'));
  await button('移除 吳思穎').click();
  // Held on its way to the site, so the stored permissions are still the old ones when the tab is
  // opened again.
  const held = await site.hold(update, { at: 'request' });
  await button('儲存').click();
  await held.arrived();
  await button('記憶').click();
  await expect.element(box('新增記憶')).toBeVisible();
  await router.navigate(at(materials, 'permission'));
  // The old permission is still shown but locked, so nobody can edit a list that the running save
  // is about to replace.
  await expect.element(button('移除 吳思穎')).toBeDisabled();
  await expect.element(button('儲存中…')).toBeDisabled();

  await held.release();
  await expect.element(button('移除 吳思穎')).not.toBeInTheDocument();
  await button('移除 陳柏翰').click();
  await button('儲存').click();
  await expect.poll(path).toBe(at(materials));
  // Empty only if the second save started from the list without 吳思穎. Starting from the older list
  // would bring that permission back.
  expect((await site.tables.grantLists.get(`mcp-server:${materials}`))!.grants).toEqual([]);
});

test('a list that was read before a save does not restore the old row', async () => {
  const { site } = await openTab(at(materials));
  await box('名稱').fill('新型錄');
  // The save is stopped before the site has handled it, and the read below after the site has
  // answered it. So the read surely holds the old name.
  const save = await site.hold(update, { at: 'request' });
  await button('儲存').click();
  await save.arrived();
  const read = await site.hold(list, { at: 'response' });
  await button('記憶').click();
  await expect.element(box('新增記憶')).toBeVisible();
  await button('MCP').click();
  await read.arrived();

  await save.release();
  // The new name must be stored before the old read is released, so that the outdated response
  // arrives last.
  await expect.poll(() => site.tables.mcpServers.get(materials)).toMatchObject({ name: '新型錄' });
  await read.release();
  await expect.element(row('新型錄')).toBeVisible();
});

test('moving a server to another place asks first, and a server that is given to somebody else closes if the person loses access', async () => {
  const { site, path, asked } = await openTab(at(materials, 'permission'));
  await choose('permission-place-pick', '私人');
  await button('儲存').click();
  await expect.element(screen.getByText('確定要變更專案設定嗎？')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // Closing the question with Escape must send nothing.
  expect(await site.askedFor(update)).toEqual([]);
  await button('儲存').click();
  await button('變更').click();
  await expect.element(group('私人')).toHaveTextContent('建材型錄');

  await pane('權限').click();
  await screen.getByTestId('permission-owner-pick').fill('wu@velmora.example');
  await screen.getByRole('option', { name: '吳思穎' }).click();
  await button('儲存').click();
  // The save gives the server to 吳思穎, and the person who saved loses access. The form closes and
  // the row disappears, without a question about unsaved changes.
  await expect.poll(path).toBe('/settings/mcp');
  await expect.element(row('天氣預報')).toBeVisible();
  expect([row('建材型錄').query(), asked]).toEqual([null, []]);
});

test('a viewer can change nothing, and an address with 權限 is corrected', async () => {
  const { path, router } = await openTab(at(materials, 'permission'), { as: 'wu' });
  await expect.poll(path).toBe(at(materials));
  // Replaced and not added, or going back would lead to the address that is corrected again.
  expect(router.state.historyAction).toBe('REPLACE');
  await expect.element(group('分享')).toHaveTextContent('建材型錄唯讀');
  const panel = await screen.getByTestId('settings-list-panel').findElement();
  // Collects each visible input and button that is not disabled. The tab 基本 is the single one
  // left, so a new input that ignores the readonly state would fail here.
  const live = [...panel.querySelectorAll('input:enabled, button:enabled')].filter((each) =>
    each.checkVisibility(),
  );
  expect(live.map((each) => each.textContent)).toEqual(['基本']);
  await expectAccessible();
});

test('an editor can save, but neither delete nor change the permissions', async () => {
  const { site } = await openTab(at(materials, 'permission'), { as: 'chen' });
  await expect.element(screen.getByTestId('permission-owner')).toHaveTextContent('林怡君');
  // An editor sees the permissions tab, but without the buttons that would change it.
  expect([button('刪除').query(), button('移除 吳思穎').query()]).toEqual([null, null]);
  await pane('基本').click();
  await box('伺服器網址').fill('no-scheme');
  await button('儲存').click();
  await box('伺服器網址').fill('https://other.example:8443');
  await userEvent.keyboard('{Enter}');
  await expect
    .poll(async () => (await site.tables.mcpServers.get(materials))?.url)
    .toBe('https://other.example:8443');
  // Two saves were tried but one request was sent, so the address without a scheme was stopped
  // before it reached the site.
  await expect.poll(() => site.askedFor(update)).toHaveLength(1);
});

test('a failed delete, and a failed read of the permissions or of the list, each show an error message', async () => {
  const { site, expectError } = await openTab(at(materials));
  await site.disturb({ method: 'DELETE', path: remove.path, answer: { status: 500, body: {} } });
  await button('刪除').click();
  await screen.getByRole('alertdialog').getByRole('button', { name: '刪除' }).click();
  await expect.element(errorLine()).toHaveTextContent('刪除失敗');

  // The permissions are read for a new server too, and without them it cannot be saved, although
  // nothing else is wrong yet.
  await site.disturb({ path: `${list.path}/:id/permissions`, answer: { status: 500 } });
  await screen.getByTestId('create-mcp-server').click();
  await expect.element(errorLine()).toHaveTextContent('讀不到權限清單，請重新開啟。');
  await expect.element(button('儲存')).toBeDisabled();

  await site.disturb({ path: list.path, answer: { status: 500 } });
  // Leaves the tab and returns, so that the list is read again and meets the failure.
  await button('記憶').click();
  await expect.element(box('新增記憶')).toBeVisible();
  await button('MCP').click();
  await expect.element(screen.getByText('載入 MCP 伺服器失敗')).toBeVisible();
  await expectError('[use-mcp-servers] load failed:');
});

test('a new server that was begun offline can be saved as soon as the connection is back', async () => {
  const { site } = await openTab(at(materials));
  await expect.element(row('建材型錄')).toBeVisible();
  setOnline(false);
  await screen.getByTestId('create-mcp-server').click();
  // Typed without a click, so this also needs the name box of a new form to have the focus.
  await userEvent.keyboard('磁磚');
  await box('伺服器網址').fill('https://tiles.example:8443/mcp');
  await expect.element(errorLine()).toHaveTextContent('讀不到權限清單，請重新開啟。');

  // The form is neither closed nor opened again, so the failed read of the permissions must
  // recover by itself.
  setOnline(true);
  await button('儲存').click();
  await expect.poll(() => site.tables.mcpServers.find({ name: '磁磚' })).toBeDefined();
});

test('a small window shows the list or the form, and folded groups are remembered', async () => {
  // Registered before the size is changed, so that the next tests get the large window back even
  // if this one fails.
  onTestFinished(() => screen.viewport(1280, 800));
  await screen.viewport(800, 600);
  // The remembered '1' folds the private group. That is why the row 天氣預報 is not in the document
  // later, even while the list is visible.
  await openTab(at(materials), { memory: { 'ai:mcpServers:privateCollapsed': '1' } });
  await box('名稱').fill('還沒存');
  await expect.element(row('建材型錄')).not.toBeVisible();
  await button('開啟選單').click();
  await expect.element(screen.getByTestId('settings-list-panel')).not.toBeVisible();
  await expect.element(row('天氣預報')).not.toBeInTheDocument();
  await row('建材型錄').click();
  // Choosing the server that is already open returns to its form and keeps the unsaved name.
  await expect.element(box('名稱')).toHaveValue('還沒存');
});
