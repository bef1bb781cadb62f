/*
 * Runs the making of a clip from a card against a site that exists only for the test, with a clock
 * that the test moves by hand. Each test opens its own card and site with `openCard`, sets up
 * failing, held or lost answers, and then calls `make`. The results are read from three places:
 * the card in the store, the requests and tables of the site, and the list of awaited clips.
 * Failures must be set up before `make`, because it sends its requests without waiting for the
 * test.
 */
import {
  videoModeById,
  videoModelById,
  videoModelsOf,
  videoModesOf,
} from '@velmora/core/media-editor/media-models';
import { readThemeOptions } from '@velmora/core/media-editor/theme/theme-requests';
import {
  clipEndpoints,
  type ClipMakeRequest,
} from '@velmora/core/media-editor/video-workspace/clip-endpoints';
import {
  CLIP_START_UNSURE,
  CLIP_TOO_SLOW,
  CLIP_UNSURE,
} from '@velmora/core/media-editor/video-workspace/clip-words';
import { shownClipSettings, type VideoCard } from '@velmora/core/media-editor/video-workspace/video-card';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { openSite, type OpenSiteOptions } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createAwaitedClips } from './awaited-clips';
import { fetchUnfinishedClips } from './fetch-unfinished-clips';
import { keepClip } from './keep-clip';
import { type ClipMakeParts, makeClip, MOST_FAILED_READS, MOST_MAKE_MS, POLL_MS } from './clip-make';
import { createVideoWorkspaceStore } from './video-workspace-store';

/**
 * `card` is spread over a default prompt, so a test only names what differs, and a blank prompt
 * has to be passed explicitly. The site, the store, the clock and the device storage are shared by
 * all `make` calls of one test, which lets a second call find what the first one left behind.
 */
async function openCard(card: Partial<VideoCard> = {}, options: OpenSiteOptions = {}) {
  const { site, http } = await openSite(options);
  const offered = await readThemeOptions(http);
  const [models, modes] = [videoModelsOf(offered), videoModesOf(offered)];
  const store = createVideoWorkspaceStore({ setCount() {} });
  const id = store.getState().add(models);
  store.getState().update(id, { localPrompt: '海邊的貓', ...card });
  const timers = createHandTimers();
  const cardNow = () => store.getState().cards.find((each) => each.id === id)!;
  // One map stands for the device, whoever is signed in. The lists of two persons can therefore
  // only stay apart through their keys.
  const device = new Map<string, string>();
  const awaitedBy = (personId: string) =>
    createAwaitedClips(personId, {
      read: (key) => device.get(key) ?? null,
      write: (key, text) => void device.set(key, text),
    });
  const awaited = awaitedBy('lin');

  /** Pauses between requests end at once, and advance the clock. */
  const quick = {
    ...timers,
    // The timer is registered before the clock moves, otherwise the pause would never end. Waits
    // longer than `POLL_MS` are only registered, so they end when later short pauses add up to
    // them or when a test passes the time itself.
    after: (ms: number, run: () => void) => {
      const stop = timers.after(ms, run);
      if (ms <= POLL_MS) void timers.pass(ms);
      return stop;
    },
  };

  return {
    site,
    http,
    store,
    id,
    timers,
    cardNow,
    awaited,
    awaitedBy,
    quick,
    // The card is read anew on each call, so a prompt that was changed between two calls is used
    // by the second.
    async make(timers: ClipMakeParts['timers'] = quick) {
      const card = cardNow();
      const shown = shownClipSettings(
        card,
        videoModelById(models, card.model),
        videoModeById(modes, card.mode),
      );
      const toDataUrl = async (file: File) => {
        if (file.size === 0) throw new Error('empty');
        return `data:;base64,${btoa(await file.text())}`;
      };
      await makeClip({ http, store, timers, toDataUrl, awaited }, id, shown, null);
    },
    sent: () => site.askedFor(clipEndpoints.start).map(({ body }) => body as ClipMakeRequest),
    points: () => site.tables.pointCharges.all().map(({ charge, status }) => [charge, status]),
    ...watchConsoleErrors(),
  };
}

test('a clip is received although its state cannot be read for a while, and is paid once', async () => {
  const { site, make, cardNow, sent, points, store, id, http, timers, awaited } = await openCard({
    duration: '10',
  });
  // Each status answers one read, so three reads fail in different ways before the held one is
  // tested.
  for (const status of [503, 429, 408]) {
    site.disturb({ method: 'GET', path: clipEndpoints.read.path, answer: { status }, times: 1 });
  }
  const unanswered = site.hold(clipEndpoints.read);
  const making = make();
  await unanswered.arrived();
  // `quick` does not advance the clock for long waits, so the time for the silent read is passed
  // here. The read is released only after `making` has ended, which proves that the clip did not
  // come from its answer.
  await timers.pass(30_000);
  await making;
  unanswered.release();
  expect(cardNow()).toMatchObject({ status: 'success', error: null, lostMake: null });
  expect(points()).toEqual([[6000, 'settled']]);
  expect(sent()).toHaveLength(1);
  expect(sent()[0]).toMatchObject({ aspect_ratio: '16:9', duration: '10', resolution: '720p', sound: false });
  expect(awaited.ids()).toEqual([]);

  const [clip] = cardNow().results;
  const said: string[] = [];
  const notify = (words: string) => {
    said.push(words);
    return () => {};
  };
  await keepClip({ http, store, notify }, id, clip!.id, clip!.asset_id!);
  expect([cardNow().results[0]!.is_permanent, said]).toEqual([true, ['已永久保存']]);
  expect(site.tables.assets.get(clip!.asset_id!)).toMatchObject({ kind: 'video', isPermanent: true });
});

test('generating a clip waits out a short gap of the connection, and is paid once', async () => {
  const { site, make, cardNow, points } = await openCard();
  // Without a method or path, the failures hit the first two requests, whichever they are.
  site.disturb({ answer: { status: 503 }, times: 2 });
  await make();
  expect([cardNow().status, points().length]).toEqual(['success', 1]);
});

test('a card that was removed during a gap of the connection generates and pays nothing', async () => {
  const { site, make, store, id } = await openCard();
  site.disturb({ answer: { status: 503 }, times: 1 });
  const making = make();
  // The card is removed before `making` is awaited, so it is already gone when the first answer is
  // handled.
  store.getState().remove(id);
  await making;
  expect(site.askedFor(clipEndpoints.start)).toEqual([]);
});

test('after a long failure, generating the same clip again waits for the first one', async () => {
  const { site, make, cardNow, points, store, id, expectError } = await openCard();
  // Exactly as many reads fail as are tolerated, so the first call gives up and the reads of the
  // second call succeed.
  site.disturb({
    method: 'GET',
    path: clipEndpoints.read.path,
    answer: { status: 502 },
    times: MOST_FAILED_READS,
  });
  await make();
  await expectError('Failed to read whether a clip is ready:');
  expect(cardNow()).toMatchObject({ status: 'error', error: CLIP_UNSURE });
  await make();
  expect(cardNow().status).toBe('success');
  expect(points()).toHaveLength(1);

  // A changed prompt asks for a different clip, so this call starts and pays a second one instead
  // of waiting for the first.
  store.getState().update(id, { localPrompt: '山上的貓' });
  await make();
  expect(points()).toHaveLength(2);
});

test('a clip whose start got no response is not started again by itself, since nothing shows whether it was', async () => {
  const { site, make, cardNow, sent, expectError } = await openCard();
  site.disturb({ path: clipEndpoints.start.path, loseResponse: true, times: 1 });
  await make();
  await expectError('Failed to start generating a clip:');
  expect([cardNow().error, sent().length]).toEqual([CLIP_START_UNSURE, 1]);
});

test('a clip that was finished while the computer slept is received as soon as there is a connection', async () => {
  const { site, make, cardNow, quick } = await openCard();
  site.disturb({ method: 'GET', path: clipEndpoints.read.path, answer: { status: 503 }, times: 1 });
  let sleptMs = 0;
  await make({
    now: () => quick.now() + sleptMs,
    after(ms, run) {
      // The jump is set, not added, so the clock is ahead by 28,800,000 ms once, however many
      // pauses follow.
      if (ms === POLL_MS) sleptMs = 8 * 60 * 60_000;
      return quick.after(ms, run);
    },
  });
  expect(cardNow()).toMatchObject({ status: 'success', error: null });
});

test('after a job that never ends, a new one can be started', async () => {
  const { site, make, cardNow, sent, timers } = await openCard();
  // No `times` is given, so the job stays unfinished until `stop` is called.
  const stop = site.disturb({
    method: 'GET',
    path: clipEndpoints.read.path,
    answer: { status: 200, body: { status: 'processing' } },
  });
  for (const _ of [1, 2]) {
    const startedAt = timers.now();
    await make();
    expect(cardNow()).toMatchObject({ status: 'error', error: CLIP_TOO_SLOW });
    expect(timers.now() - startedAt).toBeGreaterThan(MOST_MAKE_MS);
  }
  stop();
  await make();
  // Three calls sent only two starts, so one of them went on waiting for a job that had already
  // been started.
  expect([sent().length, cardNow().status]).toEqual([2, 'success']);
});

test('if the window was closed while a clip was generated, it is fetched when the same person starts the program again', async () => {
  const { site, http, make, awaited, awaitedBy, quick, points } = await openCard();
  // The callback of `after` is never run, so making stops at its first pause, as in a closed
  // window. The promise may never end and must not be awaited.
  void make({ now: quick.now, after: () => () => {} });
  await expect.poll(awaited.ids).toHaveLength(1);

  const said: string[] = [];
  const notify = (words: string) => {
    said.push(words);
    return () => {};
  };
  const chen = await signInOn(site, 'chen');
  await fetchUnfinishedClips({ http: chen.http, notify, timers: quick, awaited: awaitedBy('chen') });
  // The other person's start must leave this id in place, or the payer could no longer fetch the
  // clip.
  expect(awaited.ids()).toHaveLength(1);

  await fetchUnfinishedClips({ http, notify, timers: quick, awaited });
  expect(site.tables.assets.all()).toMatchObject([{ kind: 'video' }]);
  expect([points(), said, awaited.ids()]).toEqual([
    [[3000, 'settled']],
    ['1 部影片做好了，放在「資源」裡'],
    [],
  ]);
});

test('the clip of a removed card is not added to it, but is kept by the site', async () => {
  const { site, make, store, id } = await openCard();
  const held = site.hold(clipEndpoints.start);
  const making = make();
  // The start has reached the site but has no answer yet, so the card disappears while the clip is
  // already ordered.
  await held.arrived();
  store.getState().remove(id);
  held.release();
  await making;
  expect(store.getState().cards).toEqual([]);
  expect(site.tables.assets.all()).toMatchObject([{ kind: 'video' }]);
});

const photo = () => new File(['GIF89a'], 'a.gif', { type: 'image/gif' });

// The last column is the number of start requests: 0 if the card is refused on this page, 1 if the
// site or the model refuses. The names also select the extra steps in the test body, so a renamed
// row needs the same change there.
test.each<[string, Partial<VideoCard>, string, number]>([
  ['no prompt', { localPrompt: ' ' }, '請先輸入提示詞', 0],
  ['no first frame', { mode: 'image-to-video' }, '請先選擇第一幀的圖片', 0],
  [
    'a picture that cannot be read',
    { mode: 'image-to-video', localImages: [photo(), new File([], '空的.png')] },
    '無法讀取「空的.png」，請移除它再試一次',
    0,
  ],
  [
    'a model that fails',
    { localPrompt: '做不出來的貓' },
    '模型做不出這部影片，點數已退回。換個說法再試一次。',
    1,
  ],
  ['too few points', {}, '點數不夠做這部影片。', 1],
])('generating with %s shows the reason on the card and costs nothing', async (name, card, words, asked) => {
  const { site, make, cardNow, sent, expectError } = await openCard(card);
  if (name === 'too few points') {
    site.tables.pointCharges.add({ ...NO_CHARGE, charge: 100_000, openedAt: site.time() });
  }
  await make();
  if (name === 'too few points') await expectError('Failed to start generating a clip:');
  if (name === 'a picture that cannot be read') await expectError('Failed to prepare a file for generating:');
  expect([cardNow().error, sent().length]).toEqual([words, asked]);
  // The remainder takes out the 100,000 points that were added above. A clip that was still
  // charged at 3000 would leave 3000, with or without them.
  expect(site.tables.pointCharges.all().reduce((sum, { charge }) => sum + charge!, 0) % 100_000).toBe(0);
});

/**
 * This may stand below the table because it is read only when a test runs. Used in a row of
 * `test.each`, it would throw while the module loads.
 */
const NO_CHARGE = {
  personId: 'lin',
  conversationId: null,
  usage: 'api',
  kindLabel: '',
  status: 'settled',
  model: null,
  thinkingLevel: null,
  promptTokens: null,
  completionTokens: null,
} as const;
