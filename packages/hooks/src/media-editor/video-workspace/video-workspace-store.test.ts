/*
 * Runs the real card store and the real store of pending pictures together, without a site or a
 * user interface. The tests follow what a card holds while its model, mode and pictures change,
 * and compare it with the settings that would be sent. Pictures that finish on command make it
 * possible to change the card while a pick is still pending.
 */
import type { VideoModel } from '@velmora/core/media-editor/media-models';
import { frameSlotView, uploaderLimits } from '@velmora/core/media-editor/video-workspace/frame-slots';
import { shownClipSettings } from '@velmora/core/media-editor/video-workspace/video-card';
import { LOADING_VIDEO_MODE, LOADING_VIDEO_MODEL } from '@velmora/core/media-editor/media-editor-constants';
import { expect, test } from 'vitest';
import { createPendingPictures, pendingFor } from '../image-workspace/pending-pictures';
import { changeMode, changeModel, frameImagesKey, removeCard, takeFramePictures } from './pending-frames';
import { createVideoWorkspaceStore } from './video-workspace-store';

const choices = (...values: string[]) => values.map((value) => ({ label: value, value }));
/**
 * Fields that a test model does not name come from the loading model, so each entry below lists
 * only what matters to the tests.
 */
const model = (id: string, changes: Partial<VideoModel>): VideoModel => ({
  ...LOADING_VIDEO_MODEL,
  id,
  ...changes,
});
const MODELS = [
  model('film', {
    supportsLastFrame: true,
    takesSound: true,
    aspectRatios: choices('16:9', '9:16'),
    durations: choices('5', '10'),
  }),
  model('post', { aspectRatios: choices('1:1', '9:16'), resolutions: choices('720p') }),
  model('free', {}),
];
const photo = (name: string) => new File(['x'], name, { type: 'image/png' });
const noPendingFrames = { firstFrame: 0, lastFrame: 0 };

/**
 * `card` looks the card up anew at each call, so an expectation sees the current state and not an
 * older copy. `convert` returns the file unchanged, which lets the tests recognise pictures by
 * name.
 */
function openCards() {
  const counts: number[] = [];
  const cards = createVideoWorkspaceStore({ setCount: (count) => counts.push(count) });
  const pending = createPendingPictures({ notify() {} });
  const { initialize, add } = cards.getState();
  const card = (id: string) => cards.getState().cards.find((each) => each.id === id)!;
  return { cards, pending, counts, initialize, add, card, convert: async (picture: File) => picture };
}

test('generating sends the values that the card shows, even if others remain from another model', () => {
  const { cards, pending, counts, initialize, add, card } = openCards();
  // The counts become [1, 2]: the first call creates a card even without models, the second adds
  // none, and `add` makes the second card. Removing an unknown id reports nothing.
  initialize([]);
  initialize(MODELS);
  const id = add(MODELS);
  cards.getState().remove('nobody');
  expect([counts, cards.getState().scrollRequest]).toEqual([[1, 2], { cardId: id, seq: 1 }]);

  // The first card was created before the models were known. Its ratio 16:9 is not offered by this model.
  const [first] = cards.getState().cards;
  expect(shownClipSettings(first!, MODELS[1]!, LOADING_VIDEO_MODE)).toMatchObject({
    model: 'post',
    aspectRatio: '1:1',
    duration: null,
    resolution: '720p',
    sound: null,
  });

  // The film model offers all of these values, so they pass through unchanged. They also give the
  // model changes below something to reset.
  cards.getState().update(id, { sound: true, duration: '10', localLastFrameImage: photo('a.png') });
  expect(shownClipSettings(card(id), MODELS[0]!, LOADING_VIDEO_MODE)).toMatchObject({
    aspectRatio: '16:9',
    duration: '10',
    sound: true,
    lastFrameImage: { name: 'a.png' },
  });
  // Unlike `shownClipSettings`, changing the model writes to the card itself. Sound and the last
  // frame go with the free model; the post model then replaces 16:9 with 1:1, its first ratio, and
  // leaves no duration. A null model changes nothing.
  changeModel({ cards, pending }, id, 'free', MODELS);
  expect(card(id)).toMatchObject({ aspectRatio: '16:9', sound: false, localLastFrameImage: null });
  changeModel({ cards, pending }, id, 'post', MODELS);
  expect(card(id)).toMatchObject({ aspectRatio: '1:1', resolution: '720p', duration: null });
  changeModel({ cards, pending }, id, null, MODELS);
  expect(card(id).model).toBe('post');
});

test('picked frames are added to their card, but not after the mode or the card is gone', async () => {
  const { cards, pending, add, card, convert } = openCards();
  const id = add(MODELS);
  const stores = { cards, pending, convert };
  const pendingCount = (slot: 'firstFrame' | 'lastFrame') =>
    pendingFor(pending.getState(), frameImagesKey(id, slot)).length;
  // The promise runs its callback at once, so `finish` is already the real resolver when it is
  // returned.
  const late = () => {
    let finish = (_picture: File) => {};
    const pick = new Promise<File>((resolve) => (finish = resolve));
    return { pick, finish };
  };

  const first = late();
  // The limit is 1, so b.png is cut off although the first pick is not ready yet. The pending
  // picture then counts as the current one, which leaves no room for c.png either.
  takeFramePictures(stores, card(id), 'firstFrame', [first.pick, photo('b.png')], 1, noPendingFrames);
  const counts = { firstFrame: pendingCount('firstFrame'), lastFrame: 0 };
  expect(uploaderLimits(card(id), 'firstFrame', { maxImages: 1, maxVideos: 0 }, counts)).toEqual({
    max: 1,
    current: 1,
  });
  expect(frameSlotView('firstFrame', counts, card(id)).kind).toBe('loading');
  takeFramePictures(stores, card(id), 'firstFrame', [photo('c.png')], 1, counts);
  first.finish(photo('a.png'));
  await expect.poll(() => card(id).localImages.map(({ name }) => name)).toEqual(['a.png']);

  const [last, other] = [late(), late()];
  takeFramePictures(stores, card(id), 'lastFrame', [last.pick], 1, noPendingFrames);
  // The post model takes no last frame, so the pending one is dropped at once.
  changeModel(stores, id, 'post', MODELS);
  expect(pendingCount('lastFrame')).toBe(0);
  takeFramePictures(stores, card(id), 'lastFrame', [other.pick], 1, noPendingFrames);
  // Choosing the current mode again keeps both the pending last frame and the finished first
  // frame.
  changeMode(stores, id, card(id).mode);
  expect([pendingCount('lastFrame'), card(id).localImages.length]).toEqual([1, 1]);
  changeMode(stores, id, 'image-to-video');
  // Both promises resolve after their picks were discarded. The next pick uses the same key and
  // still arrives, so a discard does not block the slot.
  last.finish(photo('late.png'));
  other.finish(photo('late.png'));
  takeFramePictures(stores, card(id), 'lastFrame', [Promise.resolve(photo('new.png'))], 1, noPendingFrames);
  await expect.poll(() => card(id).localLastFrameImage?.name).toBe('new.png');
  expect(card(id).localImages).toEqual([]);

  // This pick never finishes, so the count can only fall to 0 because removing the card discards
  // it.
  takeFramePictures(stores, card(id), 'firstFrame', [late().pick], 1, noPendingFrames);
  removeCard(stores, id);
  expect([pendingCount('firstFrame'), cards.getState().cards]).toEqual([0, []]);
});

test('no more reference clips are added than the mode allows, and each can be removed', () => {
  const { cards, add, card } = openCards();
  const id = add(MODELS);
  const { addClips, removeClip } = cards.getState();
  // With a limit of 2, c does not fit and d finds the list full. Removing index 0 then takes a and
  // leaves b.
  addClips(id, [photo('a'), photo('b'), photo('c')], 2);
  addClips(id, [photo('d')], 2);
  removeClip(id, 0);
  expect(card(id).localVideos.map(({ name }) => name)).toEqual(['b']);
});
