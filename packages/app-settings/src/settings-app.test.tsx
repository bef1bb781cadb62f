/*
 * Runs the whole settings app in a test browser and checks how it follows its address. The first
 * test covers a short address that is completed with the tab, and a tab that has no panel yet. The
 * second puts its own panel into the tab through `SettingsPanelsContext`, so that it can claim
 * unsaved work without a real form.
 */
import { useUnsavedForm } from '@velmora/hooks/shared/use-unsaved-work';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { SettingsPanelsContext } from './frame/settings-panels-context';
import SettingsApp from './settings-app';

test('a short address is redirected to its tab with its query, and a tab without a panel says so', async () => {
  const { screen, router } = await openApp({ app: SettingsApp, at: '/settings/usage?from=bell#top' });
  await expect.element(screen.getByRole('heading', { name: '用量' })).toBeVisible();
  // `SettingsApp` puts the query and the hash back behind the new path. Without that, `?from=bell`
  // and `#top` would be lost in the redirect.
  expect(router.state.location).toMatchObject({
    pathname: '/settings/usage/overview',
    search: '?from=bell',
    hash: '#top',
  });
  await expect.element(screen.getByRole('link', { name: '管理後台' })).toHaveAttribute('target', '_blank');
  await router.navigate('/settings/notifications');
  await expect.element(screen.getByText('尚未開放')).toBeVisible();
  await expectAccessible();
});

test('another tab opens only after the question about unsaved changes, which is asked once', async () => {
  function UnsavedPanel() {
    useUnsavedForm({ question: '要離開嗎？', hasUnsaved: true });
    return <p>還沒存的表單</p>;
  }
  // Each question takes the first answer out: the first click gets `false`, the second `true`, and
  // a further one would get `false`.
  const answers = [false, true];
  const { screen } = await openApp({
    app: (
      <SettingsPanelsContext value={{ conversation: UnsavedPanel }}>
        <SettingsApp />
      </SettingsPanelsContext>
    ),
    at: '/settings/conversation',
    platform: { askToConfirm: { ask: async () => answers.shift() ?? false } },
  });
  const calendar = screen.getByRole('navigation', { name: '設定' }).getByRole('button', { name: '行事曆' });

  await expect.element(screen.getByText('還沒存的表單')).toBeVisible();
  await calendar.click();
  // One answer is left, so the first click has asked once, not twice.
  await expect.poll(() => answers).toEqual([true]);
  await expect.element(screen.getByText('還沒存的表單')).toBeVisible();

  await calendar.click();
  await expect.element(screen.getByRole('heading', { name: '行事曆' })).toBeVisible();
});
