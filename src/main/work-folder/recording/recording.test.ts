/*
 * Runs whole recordings through the request handlers, with a simulated shell, hand-driven timers
 * and real files in a temporary folder. `open` builds one such setup, and the test then plays the
 * recorder's page: it waits for the start message, answers it, sends pieces and ends the stream.
 * The results are checked in three places: the answers to requests, the files left on disk and the
 * windows still open. Time passes only through the hand timers, while file work is real and
 * therefore polled for.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, it } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { RECORDER_CHANNELS, RECORDING_BAR_CHANNELS } from '../../../shared/recording-channels';
import type { ShellScreens } from '../../desktop-shell/desktop-shell';
import { CANCELLED, done, failed, refused } from '../../signed-requests/request-answers';
import { createHandShell } from '../../testing/hand-shell';
import { createGit } from '../git/create-git';
import { quietWarnings } from '../testing/quiet-warnings';
import { type Files, temporaryFolder, writeFiles } from '../testing/temporary-folder';
import { createTestHost } from '../testing/test-host';
import { ask, resultOf, testPlace } from '../testing/test-place';
import { STOP_WAIT_MS } from './held-recording';
import { RECORDER_START_WAIT_MS } from './recorder-windows';
import { COMPUTER_RECORDING_FILES, type RecordingFiles } from './recording-file';
import { listWindows, startRecording, stopRecording } from './recording-kinds';
import { startScreenRecording } from './start-screen-recording';

/**
 * The work area starts 25 below the top of the display, which shows up later in the position of
 * the bar.
 */
const display = (id: number, x: number, width: number) => ({
  id,
  size: { width, height: 900 },
  workArea: { x, y: 25, width, height: 875 },
});
/**
 * The first display lies left of the primary one, at a negative x, and is narrower than the bar.
 * The second has an odd width, so centring the bar on it needs rounding.
 */
const [NARROW, PRIMARY] = [display(7, -400, 400), display(3, 0, 1601)];

/** The test simulates the recorder's page. */
function open(given: { has?: Files; files?: Partial<RecordingFiles>; screens?: Partial<ShellScreens> } = {}) {
  const shell = createHandShell();
  const timers = createHandTimers();
  const root = temporaryFolder(given.has);
  const screens: ShellScreens = {
    ...shell.screens,
    // The display that is not primary comes first, so screen 1 is the display with id 7.
    displays: () => [NARROW, PRIMARY],
    primaryDisplay: () => PRIMARY,
    // The sources come in the opposite order to the displays, so picking one by its position would
    // record the wrong screen. The app's open windows are listed too, as a system would do, so
    // that the tests notice if they are not filtered out.
    captureSources: async () => [
      { id: 'screen:0', name: '', displayId: '3' },
      { id: 'screen:1', name: '', displayId: '7' },
      { id: 'window:editor', name: '編輯器', displayId: '' },
      { id: 'window:untitled', name: ' ', displayId: '' },
      ...shell.openWindows.map((window) => ({
        id: window.captureId(),
        name: window.options.title,
        displayId: '',
      })),
    ],
    ...given.screens,
  };
  const files = { ...COMPUTER_RECORDING_FILES, ...given.files };
  const recording = startScreenRecording({ ...shell, screens }, { timers, files });
  const { screenRecordings, screenSources } = recording;
  const place = testPlace(root);
  const windowOf = (script: string) =>
    shell.openWindows.find(({ options }) => options.page.bridgeScript === script);
  const owner = { conversation_id: 'c', subtask_id: 's' };

  const start = (args = {}, signal?: AbortSignal) =>
    ask(
      startRecording(screenRecordings, screenSources, createGit({ host: createTestHost() })),
      place,
      { ...owner, screen: 1, path: 'demo.mp4', ...args },
      signal,
    );

  async function askedPage() {
    // The start message is sent only after the file was created and the page has loaded, so it has
    // to be polled for.
    await expect.poll(() => windowOf('recorder')?.page.sent[0]?.channel).toBe(RECORDER_CHANNELS.start);
    const { page } = windowOf('recorder')!;
    return {
      ...page,
      // Takes any value, so that a test can also send an answer that is not a boolean.
      answer: (ok: unknown) => shell.tell(page, RECORDER_CHANNELS.started, { ok }),
      piece: (text: string) => shell.tell(page, RECORDER_CHANNELS.chunk, Buffer.from(text)),
      end: () => shell.tell(page, RECORDER_CHANNELS.ended),
      isAskedToStop: () => page.sent.at(-1)?.channel === RECORDER_CHANNELS.stop,
    };
  }

  return {
    ...recording,
    shell,
    timers,
    root,
    windowOf,
    start,
    askedPage,
    // Returns once the page has said that it records and the request has been answered. The
    // recording itself is still running then.
    async record(args = {}, signal?: AbortSignal) {
      const answer = start(args, signal);
      const page = await askedPage();
      page.answer(true);
      return { ...page, started: await resultOf(answer) };
    },
    stop: (args = {}) => ask(stopRecording(screenRecordings), place, { ...owner, ...args }),
    list: () => ask(listWindows(screenSources), place, 'anything'),
    read: (path: string) => readFileSync(join(root, path), 'utf8'),
    untilSaved: () => expect.poll(screenRecordings.busy).toBe(false),
  };
}

describe('a recording', () => {
  // The final name is free at the start and taken during the recording, so the search for a free
  // name happens at the save.
  it('continues after its request, and is saved next to files that have got the same name meanwhile', async () => {
    const { record, stop, timers, root, read, shell } = open();
    const request = new AbortController();
    const page = await record({ path: 'clips/demo.mp4', frames: 999 }, request.signal);
    expect(page.started).toEqual({
      path: 'clips/demo.mp4',
      source: '螢幕 1',
      started_at: '2026-07-15T02:00:00.000Z',
    });
    // Screen 1 is display 7, whose source is 'screen:1'. The 999 frames asked for reach the page
    // as 30.
    expect(page.sent[0]!.value).toMatchObject({ sourceId: 'screen:1', frames: 30 });
    request.abort();
    page.piece('one');
    // A piece from a page that is no recorder. It must not appear in the saved file.
    shell.tell(
      shell.windows.make({ title: '', frame: 'none', page: { bridgeScript: 'index' } }).page,
      RECORDER_CHANNELS.chunk,
      Buffer.from('!'),
    );
    // The link leads nowhere but still counts as a taken name, because the link itself is looked
    // up and not its target. Hence the recording becomes demo-3.
    writeFiles(root, { 'clips/demo.mp4': 'theirs', 'clips/demo-2.mp4': { linkTo: 'nowhere' } });
    // The length is measured up to the stop: 2.6 seconds are rounded to 3. If the second that
    // passes after the stop counted as well, 3.6 would give 4.
    await timers.pass(2_600);
    expect([
      await stop({ conversation_id: 'other' }),
      await stop({ subtask_id: 'other' }),
      page.isAskedToStop(),
    ]).toEqual([refused('no_recording'), refused('no_recording'), false]);

    const stopped = stop({ subtask_id: null });
    await timers.pass(1_000);
    // A last piece is still accepted after the stop, until the page ends or the wait of 5 seconds
    // is over.
    page.piece('two');
    page.end();
    // The page has already ended, so this piece is dropped and the file keeps its 6 bytes.
    page.piece('late');
    expect(await stopped).toEqual(
      done({ path: 'clips/demo-3.mp4', bytes: 6, seconds: 3, ended_by: 'agent' }),
    );
    expect([read('clips/demo.mp4'), read('clips/demo-3.mp4'), page.isDestroyed()]).toEqual([
      'theirs',
      'onetwo',
      true,
    ]);
    // The other file, the link and the recording. The `.part` file is gone because it was renamed.
    expect(readdirSync(join(root, 'clips'))).toHaveLength(3);
  });

  type Page = Awaited<ReturnType<ReturnType<typeof open>['record']>>;
  // The limit is 6 bytes and 3 are already written. '4567' would make 7, so the whole piece is
  // dropped and the recording is full; the '4' after it would fit but is refused too, which avoids
  // a gap in the stream. '456' makes exactly 6 and is kept, and the recording stops as well.
  it.each<[string, (page: Page, timers: ReturnType<typeof createHandTimers>) => unknown, string, string]>([
    ['one byte too many', (page) => ['4567', '4'].forEach(page.piece), 'size_limit', '123'],
    ['exactly its maximum size', (page) => page.piece('456'), 'size_limit', '123456'],
    ['ten minutes', (_, timers) => timers.pass(600_000), 'time_limit', '123'],
    ['the end of its stream', (page) => page.end(), 'window_closed', '123'],
    ['a crash of its page', (page) => page.crash(), 'window_closed', '123'],
  ])('stops by itself after %s, and its result waits for the agent', async (_, happen, ended_by, content) => {
    const { record, stop, timers, read, untilSaved } = open();
    const page = await record({ most_bytes: 6 });
    page.piece('123');
    await happen(page, timers);
    // This page never responds to a stop.
    await timers.pass(STOP_WAIT_MS);
    await untilSaved();
    // Without a subtask, a stop does not find a recording that has already ended. The stop that
    // names the subtask gets the result, and gets it once: the next one is refused.
    expect(await stop({ subtask_id: null })).toEqual(refused('no_recording'));
    expect(await resultOf(stop())).toMatchObject({ ended_by, bytes: content.length });
    expect([read('demo.mp4'), await stop()]).toEqual([content, refused('no_recording')]);
  });

  it('that is stopped while it starts ends at once, and leaves no empty file', async () => {
    const { start, askedPage, stop, root, windowOf } = open();
    // Both starts are made before either is answered. The check below does not depend on which of
    // them is refused.
    const starts = Promise.all([start(), start({ path: 'second.mp4' })]);
    const page = await askedPage();
    // The page does not record yet, so this stop is only remembered. It is carried out as soon as
    // the page answers, and the bar is never created.
    const stopped = stop();
    page.answer(true);
    expect(await starts).toContainEqual(refused('recording_busy'));
    expect([page.isAskedToStop(), windowOf('recording-bar')]).toEqual([true, undefined]);
    page.end();
    expect([await resultOf(stopped), readdirSync(root)]).toEqual([expect.objectContaining({ bytes: 0 }), []]);
  });

  it.each(['says no', 'says nothing', 'crashes'])(
    'is refused and leaves no file if its page %s',
    async (how) => {
      const { start, askedPage, stop, timers, root, shell } = open();
      const answer = start();
      const page = await askedPage();
      const stopped = stop();
      // Only `true` counts as a yes, so this string is a refusal.
      if (how === 'says no') page.answer('yes');
      else if (how === 'crashes') page.crash();
      else await timers.pass(RECORDER_START_WAIT_MS);
      // Comes too late: the start has already been settled as failed and must not come back to
      // life.
      page.answer(true);
      // The stop that was waiting must settle too, although the recording never began.
      expect([await answer, await stopped]).toEqual([refused('cannot_record'), refused('no_recording')]);
      expect([readdirSync(root), shell.openWindows]).toEqual([[], []]);
    },
  );

  const diskFull = () => Promise.reject(Object.assign(new Error('full'), { code: 'ENOSPC' }));
  // Writes to the real file except for the piece 'b'. The later 'c' could be written, but after a
  // failure no further piece is, so the file holds 'a' and no gap.
  const failsAtTheSecondPiece: RecordingFiles['create'] = async (...given) => {
    const file = (await COMPUTER_RECORDING_FILES.create(...given))!;
    return {
      close: () => file.close(),
      appendFile: (bytes) => (String(bytes) === 'b' ? diskFull() : file.appendFile(bytes)),
    };
  };
  it.each([
    ['a piece is not written', { create: failsAtTheSecondPiece }, 'a'],
    ['its file cannot be renamed', { rename: diskFull }, 'abc'],
  ])('is not reported as saved when %s', async (_, files, left) => {
    quietWarnings();
    const { record, stop, root, read } = open({ files });
    const page = await record();
    ['a', 'b', 'c'].forEach(page.piece);
    // A failed write stops the recording while it runs. A failed rename shows only at the save, so
    // there is nothing to wait for in that case.
    if ('create' in files) await expect.poll(page.isAskedToStop).toBe(true);
    page.end();
    expect(await stop()).toEqual({
      outcome: 'failed',
      result: { message: expect.stringMatching(/ENOSPC.* demo\.mp4\.part/) },
    });
    expect([readdirSync(root), read('demo.mp4.part')]).toEqual([['demo.mp4.part'], left]);
  });

  it('delays the quit until its file is saved', async () => {
    const { record, shell, read, stop } = open();
    const page = await record();
    shell.program.quit();
    // The page is asked to stop at once, but the program must not have ended yet, as the last
    // piece is still to come.
    expect([page.isAskedToStop(), shell.calls.includes('ended')]).toEqual([true, false]);
    page.piece('last');
    page.end();
    await expect.poll(() => shell.calls).toContain('ended');
    expect([read('demo.mp4'), (await resultOf(stop())).ended_by]).toEqual(['last', 'program_closed']);
  });
});

it('refuses a start that would damage a file or has nothing to record, and opens no window for it', async () => {
  const outside = temporaryFolder({ diary: 'private' });
  const { start, shell, read, screenRecordings } = open({
    has: {
      '.git/': '',
      'taken.mp4': '',
      'folder.mp4/': '',
      'download.mp4.part': 'half',
      'linked.mp4.part': { linkTo: join(outside, 'diary') },
      'dangling.mp4.part': { linkTo: join(outside, 'new') },
    },
  });
  // In turn: a screen number below 1, a fraction, no source at all, two sources at once because
  // `start` adds screen 1, a screen's id given as a window, and a wrong file ending.
  const bad = [
    { screen: 0 },
    { screen: 1.5 },
    { screen: null },
    { window: 'window:editor' },
    { screen: null, window: 'screen:0' },
    { path: 'a.txt' },
  ];
  for (const args of bad) expect(await start(args), JSON.stringify(args)).toEqual(failed('bad_arguments'));
  // The first two are taken under their final name. The other three are taken under the `.part`
  // name, which is found when that file would be created and before a window is made.
  for (const name of ['taken', 'folder', 'download', 'linked', 'dangling']) {
    expect(await start({ path: `${name}.mp4` }), name).toEqual(refused('exists'));
  }
  expect(await start({ path: '.git/a.mp4' })).toEqual(refused('git_folder'));
  expect(await start({ path: '../a.mp4' })).toEqual(refused('outside_folder'));
  expect(await start({ screen: 3 })).toEqual(refused('source_gone'));
  expect(await start({ screen: null, window: 'window:closed' })).toEqual(refused('source_gone'));

  const request = new AbortController();
  const cancelled = start({}, request.signal);
  request.abort();
  expect(await cancelled).toEqual(CANCELLED);
  // Nothing was written through either link: the diary is unchanged, and the missing target was
  // not created.
  expect([read('download.mp4.part'), read('linked.mp4.part'), readdirSync(outside)]).toEqual([
    'half',
    'private',
    ['diary'],
  ]);
  expect([shell.openWindows, screenRecordings.busy()]).toEqual([[], false]);
});

it('shows one bar on the recorded screen, which only the person can use and which cannot be recorded itself', async () => {
  const { record, start, stop, list, windowOf, shell, untilSaved, closeWindows } = open();
  const first = await record();
  const bar = windowOf('recording-bar')!;
  await expect.poll(bar.isVisible).toBe(true);
  // A piece changes the byte count but not the recording's identity, so the bar must not be sent a
  // second message.
  first.piece('a');
  // The bar is 460 wide but shrinks to the 400 of this display. Its y is 25 for the work area plus
  // a gap of 8.
  expect(bar.restoredBounds()).toEqual({ x: -400, y: 33, width: 400, height: 44 });
  expect(bar.page.sent.map(({ value }) => value)).toEqual([
    { label: '螢幕 1', startedAt: first.started.started_at, mostSeconds: 600 },
  ]);
  expect(await resultOf(list())).toEqual({
    screens: [
      { number: 1, width: 400, height: 900 },
      { number: 2, width: 1601, height: 900 },
    ],
    windows: [{ id: 'window:editor', title: '編輯器' }],
  });

  // The right channel but the wrong page: only the bar's own page may stop the recording.
  shell.tell(windowOf('recorder')!.page, RECORDING_BAR_CHANNELS.stop);
  expect(first.isAskedToStop()).toBe(false);
  shell.tell(bar.page, RECORDING_BAR_CHANNELS.stop);
  // The bar hides when the stop is asked for, not when the file is saved.
  expect([first.isAskedToStop(), bar.isVisible()]).toEqual([true, false]);
  first.end();
  await untilSaved();
  expect(await resultOf(stop())).toMatchObject({ ended_by: 'person' });

  // The bar's window is hidden but still open, so the system still lists it. Its id is refused
  // like that of a closed window.
  expect(await start({ screen: null, window: bar.captureId(), path: 'b.mp4' })).toEqual(
    refused('source_gone'),
  );
  const second = await record({ screen: null, window: 'window:editor', path: 'b.mp4' });
  await expect.poll(bar.isVisible).toBe(true);
  // A recorded window has no display, so the bar goes to the primary one: (1601 - 460) / 2 is
  // 570.5, which is rounded to 571.
  expect([second.started.source, bar.restoredBounds()]).toEqual([
    '編輯器',
    { x: 571, y: 33, width: 460, height: 44 },
  ]);

  // The second recording has not ended at this point. Once it is saved, no window may be left.
  closeWindows();
  second.end();
  await untilSaved();
  expect(shell.openWindows).toEqual([]);
});

it('lists the screens once, so that the system asks the person, and works as soon as they allow it', async () => {
  const system = { permission: 'denied', listings: 0 };
  const { list, start, record, untilSaved } = open({
    screens: {
      // Read anew at each call, so that the test can grant the permission later.
      permission: () => system.permission,
      displays: () => [PRIMARY],
      // Some systems do not tell the display of their only screen.
      captureSources: async () => ((system.listings += 1), [{ id: 'screen:0', name: '', displayId: '' }]),
    },
  });
  // Two requests at the same time and one after them are all refused, but the sources are listed
  // only once.
  const answers = [...(await Promise.all([list(), start()])), await list()];
  expect([answers, system.listings]).toEqual([Array(3).fill(refused('screen_not_allowed')), 1]);

  system.permission = 'granted';
  // The source does not name its display. It is accepted because there is exactly one display and
  // one screen source.
  (await record()).end();
  await untilSaved();
});
