/*
 * Checks the voice tab against a practice site, with a sound player that plays nothing and only
 * notes the speed of each clip. The tests compare the screen with the stored row `lin`. They
 * change that row as another window would, and they hold requests back to fix the order in which
 * things happen.
 */
import { speechEndpoints } from '@velmora/core/speech/speech-endpoints';
import { openApp, type OpenAppOptions } from '@velmora/test-kit/apps/open-app';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import SettingsApp from '../settings-app';

/**
 * Adds `rates` to what openApp returns. It grows by one number for each clip, so it shows how many
 * were played as well as how fast.
 */
async function openTab(prepare?: OpenAppOptions['prepare']) {
  const rates: number[] = [];
  const soundPlaying = {
    // The comma expression notes the rate and then gives 'ended', so each clip counts as finished
    // at once.
    play: async (_clip: unknown, rate: number) => (rates.push(rate), 'ended' as const),
    stop() {},
  };
  return {
    ...(await openApp({ app: SettingsApp, at: '/settings/voice', platform: { soundPlaying }, prepare })),
    rates,
  };
}

test('a deleted voice is replaced, a choice is saved, and the example is played at the chosen speed', async () => {
  // The stored voice `gone` is no longer offered. The tab must replace it with `calm` and save
  // that, without a click and without changing the speed.
  const { screen, site, rates } = await openTab((site) =>
    site.tables.voiceSettings.put({ id: 'lin', source: 'practice-hum', voice: 'gone', speed: 'slow' }),
  );
  await expect
    .poll(() => site.tables.voiceSettings.get('lin'))
    .toMatchObject({ voice: 'calm', speed: 'slow' });
  await expect
    .element(screen.getByRole('textbox', { name: '測試文字' }))
    .toHaveValue('哈囉，林怡君！歡迎加入 Velmora！');
  await expectAccessible();

  await screen.getByRole('textbox', { name: '測試文字' }).fill('試聽');
  // The typed example does not count as unsaved work.
  expect(pageUnsavedWork.isLostBy('sign-out')).toBe(false);

  await screen.getByRole('combobox', { name: '語速' }).click();
  await screen.getByRole('option', { name: '快速' }).click();
  await expect
    .poll(() => site.tables.voiceSettings.get('lin'))
    .toMatchObject({ voice: 'calm', speed: 'quick' });
  await screen.getByRole('button', { name: '播放語音' }).click();
  // The quick speed is 1.25, and the single entry shows that one click played one clip.
  await expect.poll(() => rates).toEqual([1.25]);

  // Another window has chosen another voice, which a new speed must not undo.
  await site.tables.voiceSettings.patch('lin', { source: 'practice-bell', voice: 'clear' });
  await screen.getByRole('combobox', { name: '語速' }).click();
  await screen.getByRole('option', { name: '標準' }).click();
  // A save that sent all that this tab has on screen would put `calm` back in place of `clear`.
  await expect
    .poll(() => site.tables.voiceSettings.get('lin'))
    .toMatchObject({ voice: 'clear', speed: 'standard' });
});

test('an example that is loaded after the tab was left is not played, and choosing a speed for the first time keeps the voice that was chosen in another window', async () => {
  const { screen, site, router, rates } = await openTab();
  const play = screen.getByRole('button', { name: '播放語音' });
  const held = await site.hold(speechEndpoints.speak);
  await play.click();
  // Makes sure that the request is under way before the tab is left. Otherwise there might be no
  // late example to test.
  await held.arrived();
  await router.navigate('/settings/variables');
  await expect.element(screen.getByRole('heading', { name: '變數' })).toBeVisible();
  await held.release();

  // If the late example were played, that would happen before this second one is played.
  await router.navigate('/settings/voice');
  await screen.getByRole('combobox', { name: '語速' }).click();
  const chosenElsewhere = { source: 'practice-bell', voice: 'clear' };
  // The row is stored after the tab was opened and before a speed is picked. The pick must add
  // `slow` and keep this source and voice.
  await site.tables.voiceSettings.put({ id: 'lin', ...chosenElsewhere, speed: 'standard' });
  await screen.getByRole('option', { name: '慢速' }).click();
  await play.click();
  // The slow speed is 0.8. A late example that was played would have added an entry before it.
  await expect.poll(() => rates).toEqual([0.8]);
  await expect
    .poll(() => site.tables.voiceSettings.get('lin'))
    .toMatchObject({ ...chosenElsewhere, speed: 'slow' });
});

test("until the person's own voice is read, and if that fails, no other one is shown and nothing can be picked", async () => {
  const own = { source: 'practice-hum', voice: 'calm', speed: 'slow' };
  // Set inside the `prepare` function, hence the `!`: the compiler cannot see that it has a value
  // by the time it is used.
  let held!: { release(): Promise<unknown> };
  const { screen, site } = await openTab(async (practiceSite) => {
    await practiceSite.tables.voiceSettings.put({ id: 'lin', ...own });
    // Together with the hold below, this makes the read of the person's setting wait first and
    // fail after `release`, so one run shows both states.
    await practiceSite.disturb({ path: speechEndpoints.readSetting.path, answer: { status: 503 } });
    held = await practiceSite.hold(speechEndpoints.readSetting);
  });
  // The voices are asked for without being held, yet the pickers must go on waiting for the
  // person's own setting.
  await expect.poll(() => site.askedFor(speechEndpoints.voices)).toHaveLength(1);
  const picks = screen.getByRole('combobox');
  // Looks the pickers up again at each poll. All three, for source, voice and speed, must show the
  // same words.
  const shown = () => picks.elements().map((pick) => pick.textContent);
  await expect.poll(shown).toEqual(Array(3).fill('讀取中…'));
  for (const pick of picks.elements()) expect(pick).toBeDisabled();
  await held.release();
  await expect.poll(shown).toEqual(Array(3).fill('沒有讀到'));
  for (const pick of picks.elements()) expect(pick).toBeDisabled();
});
