/*
 * Checks that a change which the site refuses is not lost silently when the person has left, or is
 * just leaving, the settings app. The tests share one pattern: hold the request, make the change,
 * wait until the request has arrived, move to the board, and only then let the answer through. The
 * first three tests pause the fade, so that the answer falls within it; the last one waits until
 * the next screen is visible. The board is replaced by a bare heading, so what else appears there
 * comes from the report.
 */
import { blockEndpoints, blockPerson } from '@velmora/core/conversation/blocks/person-block-requests';
import { accountDeletionEndpoints } from '@velmora/core/settings/account/account-deletion';
import { codingSettingsEndpoints } from '@velmora/core/settings/coding-settings';
import { memoryEndpoints } from '@velmora/core/settings/memory/memory-requests';
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { call } from '@velmora/core/http/endpoint';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { speechEndpoints } from '@velmora/core/speech/speech-endpoints';
import { PERSONAL_TOKEN_LIST_ADDRESS } from '@velmora/core/settings/api-access/api-access-requests';
import { mcpServerEndpoints } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { profileEndpoints } from '@velmora/core/settings/project/profile/profile-requests';
import { roleEndpoints } from '@velmora/core/settings/project/roles/role-requests';
import { projectDetailPath } from '@velmora/core/settings/settings-tabs';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { SEEDED_MCP_SERVERS } from '@velmora/test-kit/site/mcp-servers';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { withMotion } from '@velmora/test-kit/with-motion';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { SEEDED_TABLES } from '../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { MARKET } from '../../../practice-site/src/features/projects/seed';
import SettingsApp from './settings-app';

// `pausedFade` needs real animations to catch, so the tests in this file run with motion.
withMotion();

/** Waits until the app that is being left fades out, and stops that. */
async function pausedFade(): Promise<Animation[]> {
  // Animations have to be running before they are collected below, so this polls instead of
  // looking once.
  await expect
    .poll(() => document.querySelector('[inert]')?.getAnimations({ subtree: true }))
    .not.toEqual([]);
  // Takes the animations of the whole document, not just those of the app being left. The caller
  // gets them back and must finish them, as a paused animation never ends by itself.
  const fading = document.getAnimations();
  for (const animation of fading) animation.pause();
  return fading;
}

// The site itself refuses these texts, without an injected failure. Each row names the field, the
// text and the endpoint whose request is held.
test.for([
  {
    at: projectDetailPath(MARKET.project),
    box: '專案代號',
    refused: '市集',
    sent: profileEndpoints.changeCode,
  },
  {
    at: projectDetailPath(MARKET.project),
    box: '電子郵件網域',
    refused: '市集',
    sent: profileEndpoints.change,
  },
  {
    at: `/settings/mcp/${SEEDED_MCP_SERVERS.materials}/basic`,
    box: '名稱',
    refused: '書店庫存',
    sent: mcpServerEndpoints.update,
  },
])(
  'a text ($box) that is refused while 設定 is already fading out is offered for copying',
  async ({ at, box, refused, sent }) => {
    const { screen, site, copied } = await openApp({
      app: SettingsApp,
      at,
      as: 'lin',
      seed: ['settings', 'projects', 'mcp-servers'],
      apps: { board: () => <h1>下一個畫面</h1> },
    });
    // Set up before Enter is pressed, or the request could be answered before the move starts.
    const held = await site.hold(sent);
    await screen.getByRole('textbox', { name: box, exact: true }).fill(refused);
    await userEvent.keyboard('{Enter}');
    await held.arrived();
    await screen.getByRole('link', { name: '看板', exact: true }).click();
    const fading = await pausedFade();

    // The refusal arrives while the fade stands still, and the text must be offered before the
    // fade is finished.
    await held.release();
    await screen.getByRole('button', { name: '複製內容' }).click();
    expect(copied).toEqual([refused]);
    for (const animation of fading) animation.finish();
    await expect.element(screen.getByRole('heading', { name: '下一個畫面' })).toBeVisible();
  },
);

// Follows two requests for one change: the first is refused during the fade, the second is sent
// when the fade ends. The report must wait for the answer to the second.
test('a role that is refused while 設定 is fading out is sent again when it is gone, and only then reported', async () => {
  const { screen, site } = await openApp({
    app: SettingsApp,
    at: projectDetailPath(MARKET.project, 'roles'),
    as: 'lin',
    seed: ['settings', 'projects'],
    apps: { board: () => <h1>下一個畫面</h1> },
  });
  const first = await site.hold(roleEndpoints.change);
  await screen.getByRole('region', { name: '現場人員' }).getByRole('button').click();
  // No key or button follows: filling in the name is enough to send the change.
  await screen.getByRole('textbox', { name: '角色名稱' }).fill('企劃');
  await first.arrived();
  await screen.getByRole('link', { name: '看板', exact: true }).click();
  const fading = await pausedFade();

  await first.release();
  await expect.element(screen.getByText('沒有存成功，改一下再試。')).toBeInTheDocument();
  // Held before the animations finish, because their end triggers the second request.
  const second = await site.hold(roleEndpoints.change);
  for (const animation of fading) animation.finish();
  await second.arrived();
  const report = screen.getByText('「企劃」：已經有同名的角色。');
  // `query` looks once without waiting, so this proves that nothing is reported while the second
  // request is still unanswered.
  expect(report.query()).toBeNull();
  await second.release();
  await expect.element(report).toBeVisible();
});

/**
 * Takes the last match in the document. Pressing the same name twice can therefore reach the
 * confirming button that the first press has added further down. It uses `page`, because the rows
 * of the table below have no `screen` yet.
 */
const press = (name: string) => page.getByRole('button', { name }).last().click();

async function pick(box: string, option: string) {
  await page.getByRole('combobox', { name: box, exact: true }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

test('a table that is not moved, because the site asks about its views while 設定 is fading out, is reported', async () => {
  const { screen, site, router } = await openApp({
    app: SettingsApp,
    at: '/settings/tables',
    seed: ['customData'],
    apps: { board: () => <h1>下一個畫面</h1> },
  });
  // A second person makes a view on the table, which gives the site something to ask about when
  // the table becomes private.
  const { http: wu } = await signInOn(site, 'wu');
  await call(wu, viewEndpoints.dataset.make, {
    body: { custom_table_id: SEEDED_TABLES.books, name: '吳的' },
    look: async () => null,
  });
  await press('編輯 書籍');
  await screen.getByRole('tab', { name: '權限', exact: true }).click();
  await pick('專案', '私人');
  await press('儲存');
  // Placed after 儲存, so the request that it waits for is the one sent by 變更.
  const held = await site.hold(tableEndpoints.save);
  await press('變更');
  await held.arrived();
  // Not awaited, so that `pausedFade` can catch the fade while the move is under way.
  void router.navigate('/board');
  const fading = await pausedFade();
  await held.release();
  // Checked while the fade is still paused, so the report does not depend on the old app being
  // gone.
  await expect.element(screen.getByText('「書籍」：')).toBeVisible();
  for (const animation of fading) animation.finish();
});

// One row for each kind of change: `make` performs it up to the request, `sent` is the request
// that will fail, and `told` is the text expected on the next screen.
test.for([
  {
    change: '解除封鎖',
    tab: 'preferences',
    sent: blockEndpoints.unblock,
    make: () => press('解除封鎖'),
    told: '「已封鎖的成員」：儲存失敗',
  },
  {
    change: '刪除帳號',
    tab: 'preferences',
    sent: accountDeletionEndpoints.remove,
    // The deletion is sent only after the confirming text is typed and the second button pressed.
    async make() {
      await press('刪除帳號');
      await page.getByPlaceholder('lin@velmora.example').fill('lin@velmora.example');
      await press('永久刪除帳號');
    },
    told: '「刪除帳號」：',
  },
  {
    change: '清除全部記憶',
    tab: 'memory',
    sent: memoryEndpoints.clear,
    // The first press opens the question, the second one confirms it.
    async make() {
      await press('清除全部記憶');
      await press('清除全部記憶');
    },
    told: '「清除全部記憶」：儲存失敗',
  },
  {
    change: '新對話的分支',
    tab: 'coding',
    sent: codingSettingsEndpoints.save,
    make: () => pick('新對話的分支', '從預設分支建立新分支'),
    told: '「新對話的分支」：儲存失敗',
  },
  {
    change: '語速',
    tab: 'voice',
    sent: speechEndpoints.saveSetting,
    make: () => pick('語速', '快速'),
    told: '「聲音設定」：儲存失敗',
  },
  {
    change: '撤銷',
    tab: 'api-access',
    sent: { method: 'DELETE', path: `${PERSONAL_TOKEN_LIST_ADDRESS}/:id` } as const,
    async make() {
      // The list above this one has the same buttons, and may be there first.
      await page.getByRole('row', { name: '每週報表腳本' }).getByRole('button', { name: '撤銷' }).click();
      // Confirms the question that the button in the row has opened.
      await press('撤銷');
    },
    told: '沒有完成，請再試一次。',
  },
])('a change ($change) that is refused after the person has left 設定 is reported', async (row) => {
  const { screen, site, http, router } = await openApp({
    app: SettingsApp,
    at: '/settings/calendar',
    seed: ['settings', 'apiAccess'],
    prepare: ({ tables }) => tables.projectMembers.removeWhere({ personId: 'lin' }),
    apps: { board: () => <h1>下一個畫面</h1> },
  });
  // Gives the 解除封鎖 row somebody to unblock. The app starts on the calendar, which no row uses, so
  // the tab under test opens after this and reads the block.
  await blockPerson(http, 'chen');
  await router.navigate(`/settings/${row.tab}`);
  const held = await site.hold(row.sent);
  // Makes the held request fail with status 500, once only, so later requests are answered
  // normally.
  await site.disturb({ path: row.sent.path, method: row.sent.method, times: 1, answer: { status: 500 } });
  await row.make();
  await held.arrived();
  await router.navigate('/board');
  // The next screen must be visible before the answer is released, so the failure comes after the
  // move and not during it.
  await expect.element(screen.getByRole('heading', { name: '下一個畫面' })).toBeVisible();
  await held.release();
  await expect.element(screen.getByText(row.told)).toBeVisible();
});
