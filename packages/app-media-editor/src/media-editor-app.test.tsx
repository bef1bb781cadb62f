/*
 * Tests the frame around the tabs of the media editor: which tab an address opens, when a person
 * is asked before leaving, and where typed text goes while a tab or card is still appearing. The
 * whole app runs against a test site, whose requests can be held to stretch a short moment.
 * `shownTab` reads the tab from the panel, and the router state gives the address that has to
 * match it.
 */
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import MediaEditorApp from './media-editor-app';

const tabs = page.getByRole('navigation', { name: '媒體編輯' });
/**
 * Reads the attribute anew at each call, so `expect.poll` can wait for the tab to change.
 */
const shownTab = () => page.getByTestId('media-editor-panel').element().getAttribute('data-tab');

test('an address opens its tab, and the frame stays the same for all tabs', async () => {
  const { router } = await openApp({
    app: MediaEditorApp,
    at: '/media-editor?from=bell#top',
    seed: ['assets', 'mediaEditor'],
  });
  await expect.element(tabs.getByRole('button', { name: /^圖像主題 [1-9]/ })).toBeVisible();
  // An address without a tab leads to the image tab. The query and the hash must survive that
  // redirect.
  expect(router.state.location).toMatchObject({
    pathname: '/media-editor/image',
    search: '?from=bell',
    hash: '#top',
  });
  await expectAccessible();

  // Kept for a comparison by identity after the loop. If a change of tab mounted the frame again,
  // the panel would be a different element, even if it looked the same.
  const panel = await page.getByTestId('media-editor-panel').findElement();
  // Each pair holds a path and the tab it must lead to. `material` ends at `asset` and a slash at
  // the end is dropped, while a capital letter or an extra segment falls back to `image`.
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
  expect(await page.getByTestId('media-editor-panel').findElement()).toBe(panel);

  // Pressing the current tab adds no entry to the browser's history.
  await tabs.getByRole('button', { name: /^蒐藏庫/ }).click();
  await expect.poll(shownTab).toBe('collection');
  await tabs.getByRole('button', { name: /^蒐藏庫/ }).click();
  // The loop ended on the image tab, so one step back from the collection must reach it. A second
  // entry from the repeated press would leave the collection on the screen.
  await router.navigate(-1);
  await expect.poll(shownTab).toBe('image');
});

test('the tab that is already shown does not ask whether to leave it', async () => {
  const { asked } = await openApp({
    app: MediaEditorApp,
    at: '/media-editor/collection',
    seed: ['assets', 'mediaEditor'],
  });
  // Starts a change that is not yet confirmed, so the press on the current tab has something to
  // lose. Apart from no question being asked, the field must still hold 'spring' afterwards.
  await page.getByRole('button', { name: '編輯「靈感」' }).click();
  await userEvent.keyboard('spring');
  await tabs.getByRole('button', { name: /^蒐藏庫/ }).click();
  expect(asked).toEqual([]);
  await expect.element(page.getByRole('textbox')).toHaveValue('spring');
});

test('while a new picture is on its way to the canvas, the person is asked before they leave the editor', async () => {
  const { site, asked } = await openApp({
    app: MediaEditorApp,
    at: '/media-editor/editor',
    seed: ['assets', 'mediaEditor', 'designs'],
  });
  const add = page.getByRole('button', { name: '新增圖片', exact: true });
  await add.click();
  const selector = page.getByTestId('image-selector');
  await expect.element(selector.getByTestId('picture-tile').first()).toBeVisible();
  // Holding the last step of the upload keeps the picture on its way while the selector is closed
  // and the person tries to leave.
  const held = await site.hold(assetEndpoints.finishUpload);
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 20"/>';
  const file = new File([drawing], 'a.svg', { type: 'image/svg+xml' });
  await userEvent.upload(selector.getByTestId('picture-chooser'), file);
  await held.arrived();
  // The second press on the same button closes the selector. The upload has to go on without it.
  await add.click();
  await expect.element(selector).not.toBeInTheDocument();
  await tabs.getByRole('button', { name: /^蒐藏庫/ }).click();
  await expect.poll(() => asked).toHaveLength(1);
  // Leaving is refused here, so the upload can end while the editor is open.
  asked[0]!.answer(false);

  await held.release();
  await expect.element(page.getByText('圖片上傳成功')).toBeVisible();
  await tabs.getByRole('button', { name: /^蒐藏庫/ }).click();
  await expect.poll(shownTab).toBe('collection');
  // Still the one question from before: once the upload is done, the same press leaves without
  // asking.
  expect(asked).toHaveLength(1);
});

test('a 工作台 can be added while the themes are still being read', async () => {
  // Filled in by `prepare`. The `!` tells the compiler that a value is there before the first use.
  let reads!: { arrived(): Promise<unknown>; release(): Promise<unknown> };
  await openApp({
    app: MediaEditorApp,
    at: '/media-editor/image',
    seed: ['assets', 'mediaEditor'],
    async prepare(site) {
      // Holds the reads apart from the start-up request, so the app can open while its data is
      // missing. The high `times` keeps later reads from slipping through.
      reads = await site.hold({ method: 'GET', except: '/workspace/api/start-up' }, { times: 10_000 });
    },
  });
  await reads.arrived();
  await page.getByRole('button', { name: '新增智能工作台' }).click();
  await page.getByRole('button', { name: '建立', exact: true }).click();
  await expect.element(page.getByTestId('workspace-card')).toBeVisible();
  await reads.release();
  // The enabled select shows that the models have arrived. The data that comes in late must
  // neither remove the added card nor put a second one beside it.
  await expect.element(page.getByRole('combobox', { name: '模型' })).toBeEnabled();
  expect(page.getByTestId('workspace-card').elements()).toHaveLength(1);
});

test('what is typed after a press on a 工作台 in the sidebar is the prompt of its first card', async () => {
  await openApp({ app: MediaEditorApp, at: '/media-editor/collection', seed: ['assets', 'mediaEditor'] });
  for (const name of [/^影像工作台/, /^圖像工作台/]) {
    await expect.element(tabs.getByRole('button', { name: /^圖像工作台 [1-9]/ })).toBeVisible();
    await tabs.getByRole('button', { name }).click();
    // Nothing is clicked or awaited between the press and the typing, so the prompt must have the
    // focus in time for the first letter. The second round repeats this from another open tab.
    await userEvent.keyboard('memo at 3');
    await expect.element(page.getByPlaceholder(/^想做一/).first()).toHaveValue('memo at 3');
  }
});

test('what is typed after 智能設計 is the prompt of the new card, also while the picture is being saved', async () => {
  const { site } = await openApp({
    app: MediaEditorApp,
    at: '/media-editor/editor',
    seed: ['assets', 'mediaEditor', 'designs'],
  });
  await page.getByRole('button', { name: '新增文字', exact: true }).click();
  // Splits the typing into three stretches: before the upload request is known to have arrived,
  // while it is held, and after its release. The parts 'memo at 3 ', 'rep' and 'ort 12' must join
  // to 'memo at 3 report 12', with no letter lost when the tab changes.
  const held = await site.hold(assetEndpoints.startUpload);
  await page.getByRole('button', { name: '智能設計', exact: true }).click();
  await userEvent.keyboard('memo at 3 ');
  await held.arrived();
  await userEvent.keyboard('rep');
  await held.release();
  await userEvent.keyboard('ort 12');
  await expect.poll(shownTab).toBe('image');
  const card = page.getByTestId('workspace-card').last();
  await expect.element(card.getByRole('textbox').first()).toHaveValue('memo at 3 report 12');
  await expect.element(card.getByRole('textbox').first()).toHaveFocus();
});
