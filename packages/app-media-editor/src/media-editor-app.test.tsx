import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import MediaEditorApp from './media-editor-app';

const tabs = page.getByRole('navigation', { name: '媒體編輯' });
const shownTab = () => page.getByTestId('media-editor-panel').element().getAttribute('data-tab');

test('an address leads to its tab, and a move between tabs keeps the frame', async () => {
  const { router } = await openApp({
    app: MediaEditorApp,
    at: '/media-editor?from=bell#top',
    seed: ['assets', 'mediaEditor'],
  });
  await expect.element(tabs.getByRole('button', { name: /^圖像主題 [1-9]/ })).toBeVisible();
  expect(router.state.location).toMatchObject({
    pathname: '/media-editor/image',
    search: '?from=bell',
    hash: '#top',
  });
  await expectAccessible();

  const panel = page.getByTestId('media-editor-panel').element();
  for (const [path, tab] of [
    ['/media-editor/material?a=b', 'asset'],
    ['/media-editor/video/', 'video'],
    ['/media-editor/Asset', 'image'],
    ['/media-editor/asset/more', 'image'],
  ] as const) {
    await router.navigate(path);
    await expect.poll(() => router.state.location.pathname).toBe(`/media-editor/${tab}`);
    await expect.poll(shownTab).toBe(tab);
  }
  expect(page.getByTestId('media-editor-panel').element()).toBe(panel);

  // A press on the tab that is shown makes no step to go back over.
  await tabs.getByRole('button', { name: /^蒐藏庫/ }).click();
  await expect.poll(shownTab).toBe('collection');
  await tabs.getByRole('button', { name: /^蒐藏庫/ }).click();
  await router.navigate(-1);
  await expect.poll(shownTab).toBe('image');
});
