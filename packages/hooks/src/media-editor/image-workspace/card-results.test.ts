/*
 * Tests how a generated picture is moved into a card and how one result is made permanent. The
 * design tests use a real card store with a small fake file reader, so failures and changes during
 * reading can be arranged without a site. The last test opens the test site, because keeping a
 * result changes a row there. All of them start from the card that `openCard` adds.
 */
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import type { ImageResult } from '@velmora/core/media-editor/image-workspace/image-card';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { designFromResult, keepResult } from './card-results';
import { createImageWorkspaceStore } from './image-workspace-store';
import { createPendingPictures } from './pending-pictures';

/**
 * Opens a store with one card whose prompt is 「山」. The reader fails for the address 'gone' and
 * turns any other address into a file. `list` reads the store at each call, because an update
 * replaces the array and an older one would not show it.
 */
function openCard() {
  const cards = createImageWorkspaceStore({
    defaultModelId: () => 'first',
    setCount() {},
    pending: createPendingPictures({ notify() {} }),
  });
  const cardId = cards.getState().addWorkspace({ styleThemeId: 'a', localPrompt: '山' });
  const said: string[] = [];
  const toFile = async (url: string, name: string) => {
    if (url === 'gone') throw new Error('讀取圖片失敗（404）');
    return new File([url], name);
  };
  const work = {
    cards,
    mediaFiles: { toFile },
    // The fixed clock makes the file name predictable: `reference-${now()}.png` becomes
    // 'reference-1.png'.
    now: () => 1,
    defaultModelId: () => 'first',
    say: (words: string) => said.push(words),
  };
  const gonePrompts: string[] = [];
  const onPromptGone = (prompt: string) => void gonePrompts.push(prompt);
  const current = { which: 'current', cardId, onPromptGone } as const;
  return { cards, cardId, said, gonePrompts, current, work, list: () => cards.getState().workspaces };
}

test('a result is put into its card or a new one, and if it cannot be read, nothing changes', async () => {
  const { cards, cardId, said, gonePrompts, current, work, list } = openCard();
  const before = list();
  const inNewCard = { which: 'new', styleThemeId: 'a', themes: [], siteWide: [] } as const;
  await designFromResult(work, { ...current, imageUrl: 'gone' });
  await designFromResult(work, { ...inNewCard, imageUrl: 'gone' });
  expect([said, list()]).toEqual([['重新設計失敗', '開新工作台失敗'], before]);

  await designFromResult(work, { ...inNewCard, imageUrl: 'picture' });
  // The new card was appended behind the old one, so index 0 is still the card that is reset here.
  // Both end with an empty prompt and one picture.
  await designFromResult(work, { ...current, imageUrl: 'picture' });
  expect(list().map(({ localPrompt, localImages }) => [localPrompt, localImages.length])).toEqual([
    ['', 1],
    ['', 1],
  ]);
  // The reset does not name a theme, so the card keeps the one it had.
  expect(list()[0]!.styleThemeId).toBe('a');
  expect(gonePrompts).toEqual(['山']);

  // Two updates, so that the store's subscriber sees the card pass through 'generating' before
  // 'success', as it does in a real run.
  cards.getState().updateWorkspace(cardId, { localPrompt: '海', status: 'generating' });
  cards.getState().updateWorkspace(cardId, { status: 'success' });
  await designFromResult(work, { ...current, imageUrl: 'picture' });
  // 「海」 was used to generate a picture, so the site has stored it, and it is not reported as lost.
  expect(gonePrompts).toEqual(['山']);
});

test('if the card starts generating while the picture is read, the card does not change', async () => {
  const { cards, cardId, current, work, list } = openCard();
  // Not awaited yet: the call has stopped at reading the picture, so the next line changes the
  // card before the picture arrives.
  const designing = designFromResult(work, { ...current, imageUrl: 'picture' });
  cards.getState().updateWorkspace(cardId, { status: 'generating' });
  await designing;
  expect(list()[0]).toMatchObject({ status: 'generating', localPrompt: '山' });
});

test('a card takes the picture even if the person has gone on, and offers the prompt that it replaces', async () => {
  const { cards, cardId, gonePrompts, current, work, list } = openCard();
  const designing = designFromResult(work, { ...current, imageUrl: 'picture' });
  // Another action makes the press out of date, so the card must still be filled but the list must
  // not scroll to it.
  recordOtherAction();
  cards.getState().updateWorkspace(cardId, { localPrompt: '剛打的字' });
  const { scrollRequest } = cards.getState();
  await designing;
  expect(list()[0]).toMatchObject({ localPrompt: '', localImages: [{ name: 'reference-1.png' }] });
  expect(gonePrompts).toEqual(['剛打的字']);
  // `requestScroll` creates a new object each time, so the same object proves that no scroll was
  // requested.
  expect(cards.getState().scrollRequest).toBe(scrollRequest);
});

test('永久保存 keeps one result, and a refusal is shown on the card', async () => {
  const { site, http } = await openSite({ seeds: ['assets'] });
  const { cards, cardId, list } = openCard();
  const result = (id: string): ImageResult => ({
    id,
    image_url: '',
    timestamp: 0,
    asset_id: id,
    is_permanent: false,
  });
  cards.getState().updateWorkspace(cardId, { results: [result('asset-tea'), result('other')] });
  // The second id finds the result in the card and the last one names the asset on the site. Here
  // they are equal.
  await keepResult({ cards, http }, cardId, 'asset-tea', 'asset-tea');
  expect(list()[0]!.results.map(({ is_permanent }) => is_permanent)).toEqual([true, false]);
  expect(site.tables.assets.get('asset-tea')!.isPermanent).toBe(true);

  site.disturb({ ...assetEndpoints.keep, path: '/media-editor/api/assets/*', answer: { status: 500 } });
  await keepResult({ cards, http }, cardId, 'other', 'other');
  expect(list()[0]!.error).toBe('永久保存失敗');
});
