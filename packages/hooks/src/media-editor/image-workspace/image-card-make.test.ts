/*
 * Tests generating from a card against the test site, from the values of the card to the request,
 * the stored assets and the points charged. `openCard` joins a real card store to the site and
 * replaces just the picture preparation and the clock. Many checks compare the requests received
 * with the charges made, because a failed or interrupted run must not be paid for twice or without
 * need.
 */
import type { ImageCard } from '@velmora/core/media-editor/image-workspace/image-card';
import { makeImagesEndpoint } from '@velmora/core/media-editor/image-workspace/image-make-endpoint';
import { MISSING_INPUT } from '@velmora/core/media-editor/image-workspace/image-make-words';
import { imageModelsOf } from '@velmora/core/media-editor/media-models';
import { readThemeOptions } from '@velmora/core/media-editor/theme/theme-requests';
import { createUnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { makeCardImages } from './image-card-make';
import { createImageWorkspaceStore } from './image-workspace-store';
import { createPendingPictures } from './pending-pictures';

/**
 * Adds one card, sets its content and returns functions that read the current state at each call.
 * The model must be in the list that the site returns, or `make` would pass undefined.
 */
async function openCard(content: Partial<ImageCard>, model = 'practice-draw') {
  const { site, http } = await openSite({ seeds: ['mediaEditor'] });
  const models = imageModelsOf(await readThemeOptions(http));
  // A list of its own, because the store would otherwise register with the one of the page, where
  // cards of other tests could be counted.
  const unsavedWork = createUnsavedWork();
  const store = createImageWorkspaceStore({
    unsavedWork,
    defaultModelId: () => '',
    setCount() {},
    pending: createPendingPictures({ notify() {} }),
  });
  const cardId = store.getState().addWorkspace();
  const update = (updates: Partial<ImageCard>) => store.getState().updateWorkspace(cardId, updates);
  update(content);
  const timers = createHandTimers();
  const pictureWork = {
    // Stands in for the real conversion. A file whose name starts with 'broken' cannot be
    // prepared, which stops a run before anything is sent.
    async toReferenceDataUrl(picture: File) {
      if (picture.name.startsWith('broken')) throw new Error('no picture');
      return `data:;base64,${btoa(await picture.text())}`;
    },
  };
  return {
    site,
    timers,
    update,
    isLostAtClose: () => unsavedWork.isLostBy('close'),
    card: () => store.getState().workspaces[0]!,
    remove: () => store.getState().removeWorkspace(cardId),
    make: (credentialId: string | null = null) =>
      makeCardImages({ store, http, pictureWork, timers }, cardId, {
        model: models.find(({ id }) => id === model)!,
        theme: { serverId: 'theme-paper', name: '紙雕', prompt: '色紙', images: [] },
        credentialId,
      }),
    sent: () => site.askedFor(makeImagesEndpoint).map(({ body }) => body as Record<string, unknown>),
    charged: () => site.tables.pointCharges.all().length,
  };
}

test('generating sends the values of the card, and the pictures become temporary assets in the chosen format', async () => {
  // The ratio is one that this model does not get: 16:9 is replaced by 1:1 in the request. The
  // unknown quality is sent unchanged, since just an empty one is replaced by the default.
  const settings = {
    aspectRatio: '16:9',
    openAiQuality: 'none such',
    background: 'transparent',
    generateCount: 2,
  };
  const { site, make, card, sent, charged } = await openCard(
    { localPrompt: ' 山 ', ...settings, outputFormat: 'png' },
    'practice-cutout',
  );
  await make();
  await expect
    .poll(sent)
    .toMatchObject([
      { prompt: '山', style_prompt: '色紙', theme_id: 'theme-paper', aspect_ratio: '1:1', count: 2 },
    ]);
  expect(sent()[0]).toMatchObject({ openai_quality: 'none such', background: 'transparent' });
  // Without a key the field is left out, not sent as null.
  expect(sent()[0]).not.toHaveProperty('credential_id');
  expect(card()).toMatchObject({ status: 'success', results: [{ is_permanent: false }, {}] });
  expect(site.tables.assets.get(card().results[0]!.asset_id)).toMatchObject({
    prompt: '山',
    themeId: 'theme-paper',
    isPermanent: false,
  });
  const [one, other] = await Promise.all(
    card().results.map(async ({ image_url }) => (await fetch(image_url)).arrayBuffer()),
  );
  // A PNG file starts with one byte that is not text, followed by the letters PNG, so bytes 1 to 3
  // are compared.
  expect(Buffer.from(one!).subarray(1, 4).toString()).toBe('PNG');
  expect(Buffer.from(one!).equals(Buffer.from(other!))).toBe(false);
  expect(charged()).toBe(1);

  // With a key the run succeeds, but the number of point charges stays at 1.
  await make('key-pictures');
  expect([card().error, charged()]).toEqual([null, 1]);
});

test('the window asks before it closes if a card has input from which nothing was generated yet', async () => {
  const { make, update, isLostAtClose } = await openCard({});
  expect(isLostAtClose()).toBe(false);
  update({ localPrompt: '山' });
  expect(isLostAtClose()).toBe(true);
  await make();
  expect(isLostAtClose()).toBe(false);
  // The prompt was used, but a picture added afterwards is new input, so the card counts as
  // unsaved again.
  update({ localImages: [new File(['a'], 'a.png')] });
  expect(isLostAtClose()).toBe(true);
});

test('if the response is lost, the card says where the pictures may be, and takes no others', async () => {
  const { site, make, card, charged, sent } = await openCard({ localPrompt: '海' });
  // The site does the work and charges for it, but the answer never arrives. One request in `sent`
  // shows that the run is not repeated, which could be paid twice.
  site.disturb({ path: makeImagesEndpoint.path, loseResponse: true, times: 1 });
  await make();
  expect(card()).toMatchObject({ status: 'error', error: expect.stringContaining('「資源」'), results: [] });
  expect([charged(), sent().length]).toEqual([1, 1]);

  site.disturb({
    path: makeImagesEndpoint.path,
    answer: { status: 500, body: { message: '模型太忙了，請換一個。' } },
    times: 1,
  });
  await make();
  expect([card().error, charged()]).toEqual(['模型太忙了，請換一個。', 1]);
});

test('if a card cannot be sent, it shows the reason, and nothing is paid', async () => {
  const { site, make, card, update, charged, sent } = await openCard({ localPrompt: '' });
  await make();
  expect(card().error).toBe(MISSING_INPUT);

  // Pictures alone pass the check for missing input, so the run gets as far as preparing them and
  // fails at the second one.
  update({ localImages: [new File(['GIF89a'], 'a.gif'), new File([''], 'broken.jpg')] });
  await make();
  expect(card()).toMatchObject({ status: 'error', error: expect.stringContaining('broken.jpg') });
  expect(sent()).toEqual([]);

  update({ localImages: [], localPrompt: '做不出來的畫' });
  await make();
  expect(card().error).toContain('沒有扣點');

  // Four pictures cost more than this person can now pay. The count of 0 also covers the earlier
  // attempts of this test.
  site.tables.people.patch('lin', { levelIsPaid: false });
  update({ localPrompt: '山', generateCount: 4 });
  await make();
  expect([card().error, charged()]).toEqual(['點數不夠做這些圖片。', 0]);
});

test('generating waits out a short gap of the connection, and is paid once', async () => {
  const { site, make, card, charged } = await openCard({ localPrompt: '山' });
  const before = charged();
  // `makeCardImages` waits for the site before it sends the paid request, so the gap does not lead
  // to a second one.
  site.disturb({ answer: { status: 503 }, times: 2 });
  await make();
  expect([card().status, charged() - before]).toEqual(['success', 1]);
});

test('a card that was removed during a gap of the connection generates and pays nothing', async () => {
  const { site, make, remove, sent } = await openCard({ localPrompt: '山' });
  site.disturb({ answer: { status: 503 }, times: 1 });
  // `make` runs up to its first wait before it returns, so the card is already generating when it
  // is removed.
  const making = make();
  remove();
  await making;
  expect(sent()).toEqual([]);
});
