import { mcpServerEndpoints } from '@velmora/core/ai-agent/settings/mcp-servers/mcp-server-requests';
import { profileEndpoints } from '@velmora/core/settings/project/profile/profile-requests';
import { roleEndpoints } from '@velmora/core/settings/project/roles/role-requests';
import { projectDetailPath } from '@velmora/core/settings/settings-tabs';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { SEEDED_MCP_SERVERS } from '@velmora/test-kit/site/mcp-servers';
import { withMotion } from '@velmora/test-kit/with-motion';
import { expect, test } from 'vitest';
import { MARKET } from '../../../practice-site/src/features/projects/seed';
import SettingsApp from './settings-app';

withMotion();

/** Waits until the app that is being left fades out, and stops that. */
async function pausedFade(): Promise<Animation[]> {
  await expect
    .poll(() => document.querySelector('[inert]')?.getAnimations({ subtree: true }))
    .not.toEqual([]);
  const fading = document.getAnimations();
  for (const animation of fading) animation.pause();
  return fading;
}

test.for([
  {
    at: projectDetailPath(MARKET.project),
    box: '專案代號',
    refused: '市集',
    sent: profileEndpoints.changeCode,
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
    const { screen, site } = await openApp({
      app: SettingsApp,
      at,
      as: 'lin',
      seed: ['settings', 'projects', 'mcp-servers'],
      apps: { board: () => <h1>下一個畫面</h1> },
    });
    const held = await site.hold(sent);
    await screen.getByRole('textbox', { name: box, exact: true }).fill(refused);
    await screen.getByRole('button', { name: '儲存', exact: true }).last().click();
    await held.arrived();
    await screen.getByRole('link', { name: '看板', exact: true }).click();
    const fading = await pausedFade();

    await held.release();
    await expect.element(screen.getByRole('button', { name: '複製內容' })).toBeVisible();
    for (const animation of fading) animation.finish();
    await expect.element(screen.getByRole('heading', { name: '下一個畫面' })).toBeVisible();
  },
);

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
  await screen.getByRole('textbox', { name: '角色名稱' }).fill('企劃');
  await first.arrived();
  await screen.getByRole('link', { name: '看板', exact: true }).click();
  const fading = await pausedFade();

  await first.release();
  await expect.element(screen.getByText('沒有存成功，改一下再試。')).toBeInTheDocument();
  const second = await site.hold(roleEndpoints.change);
  for (const animation of fading) animation.finish();
  await second.arrived();
  const report = screen.getByText('「企劃」：已經有同名的角色。');
  expect(report.query()).toBeNull();
  await second.release();
  await expect.element(report).toBeVisible();
});
