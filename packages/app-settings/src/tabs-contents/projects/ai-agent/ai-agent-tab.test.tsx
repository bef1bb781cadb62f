/*
 * One test follows a project's instructions through the length limit, the questions about unsaved
 * text, and saving them switched off.
 */
import { projectDetailPath } from '@velmora/core/settings/settings-tabs';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { MARKET } from '../../../../../../practice-site/src/features/projects/seed';
import SettingsApp from '../../../settings-app';

test('instructions that are switched off cannot be changed and are kept', async () => {
  const { screen, site, asked } = await openApp({
    app: SettingsApp,
    at: projectDetailPath(MARKET.project, 'ai-agent'),
    seed: ['projects'],
  });
  const words = screen.getByRole('textbox', { name: '專案指示' });
  const save = screen.getByRole('button', { name: '儲存' });

  // With 4001 characters and a limit of 4000, the remaining count is -1. The box does not cut the
  // text, but it cannot be saved.
  await words.fill('字'.repeat(4001));
  await expect.element(screen.getByText('還可以打 -1 個字（最多 4000）')).toBeVisible();
  await expect.element(save).toBeDisabled();
  await words.fill('先說結論。');
  // Opening another tab of the project, or the list of projects, would lose the text.
  for (const way of [screen.getByRole('tab', { name: '成員' }), screen.getByRole('link', { name: '專案' })]) {
    // The answer false keeps the person here with the text. Taking the question off the list lets
    // the next way expect exactly one again.
    await way.click();
    await expect.poll(() => asked).toHaveLength(1);
    asked.pop()!.answer(false);
  }
  await screen.getByText('啟用專案指示').click();
  await expect.element(words).toBeDisabled();
  await expect.element(screen.getByText('目前沒有啟用，這段話不會送給 AI。')).toBeVisible();
  await expectAccessible();

  await save.click();
  await expect.element(screen.getByText('已儲存')).toBeVisible();
  // Switching off must store the flag without emptying the text.
  expect(await site.tables.projects.get(MARKET.project)).toMatchObject({
    instructions: '先說結論。',
    usesInstructions: false,
  });
});
