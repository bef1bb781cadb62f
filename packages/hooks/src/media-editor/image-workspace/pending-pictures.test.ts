/*
 * Runs the queue of picked pictures through the card store, with conversions and downloads that
 * each test settles by hand. What openCards returns sends files into receiveLocalImages and reads
 * back the added names, the waiting tiles and the messages. Preparing runs in promises, so a test
 * lets them run with settled before it looks at their outcome. A photo can be settled only after
 * its conversion has begun, because the stub creates its entry at that moment.
 */
import { PickRefusal } from '@velmora/core/media-editor/picture-pick';
import { expect, test } from 'vitest';
import { createImageWorkspaceStore } from './image-workspace-store';
import { cardPicturesKey, createPendingPictures, pendingFor } from './pending-pictures';

const picture = (name: string) => new File(['x'], name);
const later = () => {
  let settle!: { succeed: (file: File) => void; fail: (reason: unknown) => void };
  const promise = new Promise<File>((succeed, fail) => (settle = { succeed, fail }));
  return { promise, ...settle };
};
/**
 * setImmediate fires after the queued promise callbacks have run, including those that they queue
 * themselves.
 */
const settled = () => new Promise((resolve) => setImmediate(resolve));

function openCards() {
  const notices: string[] = [];
  const photos: Record<string, ReturnType<typeof later>> = {};
  const pending = createPendingPictures({ notify: (words) => notices.push(words) });
  const counts: number[] = [];
  const cards = createImageWorkspaceStore({
    defaultModelId: () => 'first',
    setCount: (count) => counts.push(count),
    pending,
  });
  const cardId = cards.getState().addWorkspace();
  const convert = (file: File) =>
    file.name.endsWith('.heic') ? (photos[file.name] = later()).promise : Promise.resolve(file);
  return {
    cards: cards.getState,
    cardId,
    counts,
    notices,
    photos,
    names: () =>
      cards
        .getState()
        .workspaces[0]!.localImages.map(({ name }) => name)
        .join(' '),
    tiles: () => pendingFor(pending.getState(), cardPicturesKey(cardId)).length,
    pick: (...picks: (File | Promise<File>)[]) =>
      cards.getState().receiveLocalImages(cardId, picks, 3, convert),
  };
}

test('pictures are added in the order in which they were picked, up to the maximum', async () => {
  const { pick, photos, names, tiles } = openCards();
  pick(picture('now.jpg'));
  expect([names(), tiles()]).toEqual(['now.jpg', 0]);

  const stored = later();
  pick(picture('a.heic'), stored.promise);
  pick(picture('late.jpg'));
  await settled();
  stored.succeed(picture('stored.png'));
  await settled();
  // stored.png is ready but stands behind a.heic, and late.jpg behind both, so three tiles remain.
  expect([names(), tiles()]).toEqual(['now.jpg', 3]);

  photos['a.heic']!.succeed(picture('a.jpg'));
  await settled();
  // The three names reach the maximum of 3, so late.jpg is left out, although its tile goes as
  // well.
  expect([names(), tiles()]).toEqual(['now.jpg a.jpg stored.png', 0]);
});

test('a picture that fails does not affect the others, and is reported once', async () => {
  const { pick, photos, names, notices, tiles } = openCards();
  const refused = () => Promise.reject<File>(new PickRefusal('檔案超過 20 頁'));
  pick(picture('a.heic'), refused(), picture('b.heic'), refused(), picture('c.png'));
  await settled();
  photos['b.heic']!.fail(new Error('no photo'));
  photos['a.heic']!.fail(new Error('no photo'));
  await settled();
  expect([names(), tiles()]).toEqual(['c.png', 0]);
  // Two failed conversions are counted into one message, and equal refusal words are shown once,
  // after the failures.
  expect(notices).toEqual(['2 張照片無法轉檔，沒有加入', '檔案超過 20 頁']);
});

test('a card that was reset gets none of the pictures picked before, and later ones do not wait for them', async () => {
  const { cards, cardId, pick, photos, names, notices, tiles } = openCards();
  pick(picture('old.heic'));
  await settled();
  cards().resetWorkspace(cardId, { localImages: [] });
  expect(tiles()).toBe(0);
  pick(picture('new.heic'));
  await settled();
  photos['new.heic']!.succeed(picture('new.jpg'));
  await settled();
  // The reset raised the discard count of the list, so new.heic ran in a queue of its own, and
  // this late failure is dropped before it is counted.
  photos['old.heic']!.fail(new Error('no photo'));
  await settled();
  expect([names(), tiles(), notices]).toEqual(['new.jpg', 0, []]);
});

test('only a single empty card is reused, and it keeps its id', () => {
  const { cards, cardId, counts, pick } = openCards();
  expect(cards().reuseBlankOrAddWorkspace({ localPrompt: '海' })).toBe(cardId);
  expect(cards().workspaces[0]).toMatchObject({ localPrompt: '海', model: 'first', aspectRatio: '1:1' });

  cards().updateWorkspace(cardId, { localPrompt: '' });
  // The prompt is empty again, but a picture that is still loading keeps the card from being
  // reused.
  pick(later().promise);
  const added = cards().reuseBlankOrAddWorkspace({});
  expect(added).not.toBe(cardId);

  cards().removeWorkspace(cardId);
  expect(cards().reuseBlankOrAddWorkspace({})).toBe(added);
  expect(cards().scrollRequest).toEqual({ cardId: added, seq: 4 });
  // Adding and removing report a count, while reusing a card reports none.
  expect(counts).toEqual([1, 2, 1]);
});
