/*
 * Opens the app on a seeded view and waits for a known text before setting the viewport and taking
 * the picture, so that the picture does not show a page still loading.
 */
import { openApp } from '@velmora/test-kit/apps/open-app';
import { takePicture } from '@velmora/test-kit/take-picture';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { SEEDED_VIEWS } from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import DatasetApp from '../dataset-app';

test('the grid draws', async () => {
  const at = `/dataset/${SEEDED_VIEWS.allBooks}`;
  const { screen } = await openApp({ app: DatasetApp, at, seed: ['customData'] });
  await expect.element(screen.getByText('潮間帶').first()).toBeVisible();
  await page.viewport(1280, 800);
  await takePicture('grid');
});
