/*
 * Tests the agent's cursor together with its frame, the takeover and the list of working
 * conversations, on pages that merely record what Chrome would draw. `start` connects these parts
 * to two such pages and to timers that move when a test calls `pass`. The tests then read the
 * arrow and the rings from `shows`, and the outcome of drawings from `log`. Drawings that nobody
 * awaits are polled for.
 */
import { createListeners } from '@velmora/core/async/listeners';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import type { ShellWindow } from '../../desktop-shell/desktop-shell';
import type { BrowserTabPage } from '../tab-page/chrome-tab-page';
import type { PageDriver } from '../tab-page/page-driver';
import { createChromeCursor } from './chrome-cursor';
import type { CursorLogLine } from './cursor-log';
import { type ArrowColours, PULSE_ARROW } from './overlay-shapes';
import { createTakeoverCursor } from './takeover-cursor';
import { createWorkingConversations } from './working-conversations';
import { createWorkingFrame } from './working-frame';

/**
 * A page that records what its overlay would show. It is zoomed to 150% and lies on the second of two screens, whose
 * scale is 2.
 */
function handPage() {
  // `arrow` holds the colour and the first point of the drawn shape, and `rings` the frame's parts
  // by layer number.
  const shows = {
    overlay: false,
    arrow: '',
    rings: new Map<number, { rect: object; outlineColor: { a: number } }>(),
  };
  const [pageChanges, resizes] = [createListeners(), createListeners()];
  const page = { shows, width: 800, busy: Promise.resolve(), pageChanges, resizes };

  async function send(method: string, params: ArrowColours & { quad: number[] }) {
    // A test can replace `busy` with a pending promise, and commands then hang as on a page that
    // does not respond.
    await page.busy;
    if (method === 'Overlay.enable') shows.overlay = true;
    if (method === 'Overlay.disable') Object.assign(shows, { overlay: false, arrow: '' });
    if (method === 'Overlay.highlightQuad') {
      // Fails as Chrome does while the overlay is off, which makes the arrow's drawing enable it
      // again and retry.
      if (!shows.overlay) throw new Error('Overlay must be enabled.');
      shows.arrow = `${params.color === PULSE_ARROW.color ? 'white' : 'normal'} ${params.quad.slice(0, 2).join()}`;
    }
    // The same answer serves any method, since a caller picks the fields it needs. The window
    // spans 900 to 1500, so 100 of its 600 pixels lie on the first screen and 500 on the second,
    // whose scale is 2. The viewport is 3 device pixels per CSS pixel, and 3 / 2 gives the zoom
    // 1.5. The arrow's coordinates are therefore the CSS ones times 1.5 / 2: the centre 400,200 is
    // drawn at 300,150.
    return {
      layoutViewport: { clientWidth: page.width * 3 },
      cssLayoutViewport: { clientWidth: page.width, clientHeight: 400 },
      bounds: { left: 900, top: 0, width: 600, height: 400 },
      screenInfos: [
        { left: 0, top: 0, width: 1000, height: 800, devicePixelRatio: 1, isPrimary: true },
        { left: 1000, top: 0, width: 1000, height: 800, devicePixelRatio: 2 },
      ],
    };
  }
  const driver = {
    send,
    // Drawing on a layer again replaces its ring, so the map's size is the number of rings on
    // show.
    sendOnLayer: async (ring: number, _method: string, { hingeConfig }: { hingeConfig: never }) =>
      shows.rings.set(ring, hingeConfig),
    dropLayers: async () => shows.rings.clear(),
    onPageChanged: pageChanges.on,
    onViewResized: resizes.on,
  } as unknown as PageDriver;
  // Extends the same object that `send` reads, so a later change of `width` or `busy` takes effect
  // at the next command.
  return Object.assign(page, { driver });
}

function start() {
  const timers = createHandTimers();
  const log: CursorLogLine[] = [];
  const [one, two] = [handPage(), handPage()];
  const browser = { pagesOf: (id: string) => [id === 'one' ? one : two] as unknown as BrowserTabPage[] };
  // `cursor` is declared below, and its `framed` needs `working` in turn. This works because the
  // callback first runs when a test reports work, after both exist.
  const working = createWorkingConversations(browser, () => cursor.frameChanged());
  const cursor = createChromeCursor({
    timers,
    log: (line) => log.push(line),
    frame: createWorkingFrame(timers),
    framed: (page): boolean => working.holds(page),
  });
  return { timers, log, one, two, cursor, working, takeover: createTakeoverCursor(browser, cursor) };
}

/**
 * Empty objects are enough, because the windows serve as identities.
 */
const [firstWindow, secondWindow] = [{}, {}] as [ShellWindow, ShellWindow];

test("a click's arrow is white for 400 ms, and an earlier click does not cut that short", async () => {
  const { timers, one, cursor } = start();
  await cursor.show(one.driver, { x: 40, y: 40 }, true);
  await timers.pass(300);
  // The first click's timer would fire at 400 ms. This click at 300 ms cancels it and starts its
  // own, which fires at 700 ms, so the arrow is still white at 699 ms.
  await cursor.show(one.driver, { x: 100, y: 200 }, true);
  await timers.pass(399);
  expect(one.shows.arrow).toBe('white 75,150');
  await timers.pass(1);
  // The cursor is on this page already, so `restOn` moves nothing, and the arrow stays at 100,200
  // times 0.75.
  await cursor.restOn(one.driver);
  expect(one.shows.arrow).toBe('normal 75,150');
});

test('the arrow is drawn again in a new document, and after the session was attached again', async () => {
  const { log, one, cursor } = start();
  await cursor.restOn(one.driver);
  // Wipes the overlay behind the cursor's back. The arrow still counts it as enabled, so the next
  // drawing fails once, enables it and draws again.
  Object.assign(one.shows, { overlay: false, arrow: '' });
  one.pageChanges.tell();
  await expect
    .poll(() => log.at(-1))
    .toMatchObject({ drawn: true, after: 'new_document', zoom: 1.5, scale: 2 });
  expect(one.shows.arrow).toBe('normal 300,150');
});

test('a busy page does not delay any act, and gets no arrow once the cursor is on another page', async () => {
  const { timers, log, one, two, cursor } = start();
  let free = () => {};
  one.busy = new Promise((resolve) => (free = resolve));
  const showing = cursor.show(one.driver, { x: 4, y: 4 }, false);
  // The time limit for a drawing, after which `show` ends although the page has not answered.
  await timers.pass(2_000);
  await showing;
  expect(log).toMatchObject([{ drawn: false, reason: 'failed' }]);

  // Leaving the first page sends it `Overlay.disable`, which waits behind the pending
  // `Overlay.enable`. Once the page is free, they run in that order, so its overlay ends up off,
  // and the cancelled drawing does not go on.
  await cursor.restOn(two.driver);
  free();
  await timers.pass(0);
  expect([one.shows, two.shows]).toMatchObject([{ overlay: false, arrow: '' }, { arrow: 'normal 300,150' }]);
});

test('a takeover removes everything from the page, and afterwards the arrow returns to the position of the last act', async () => {
  const { timers, log, one, cursor, working, takeover } = start();
  working.workGoesOn(firstWindow, 'one');
  await cursor.show(one.driver, { x: 4, y: 4 }, true);
  takeover.takeoverWaits('one');
  // Draws nothing during the takeover, but moves the stored position, which the arrow returns to
  // below as 40,80 times 0.75.
  await cursor.show(one.driver, { x: 40, y: 80 }, true);
  await timers.pass(1_000);
  expect(one.shows).toEqual({ overlay: false, arrow: '', rings: new Map() });
  expect(log.at(-1)).toEqual({ drawn: false, reason: 'stepped_aside' });

  takeover.takeoverEnds('one');
  await expect.poll(() => log.at(-1)).toMatchObject({ after: 'takeover' });
  // The four rings are back as well, because the window never reported the end of the work.
  expect([one.shows.arrow, one.shows.rings.size]).toEqual(['normal 30,60', 4]);
});

test('the page with the cursor has a glowing frame for as long as any window reports that its conversation is working', async () => {
  const { timers, one, two, cursor, working } = start();
  for (const window of [firstWindow, secondWindow]) working.workGoesOn(window, 'one');
  await cursor.restOn(one.driver);
  await expect.poll(() => one.shows.rings.get(0)?.outlineColor.a).toBe(1);
  // Passing time must dim the glow, which shows that the frame is animated.
  await timers.pass(1_200);
  expect(one.shows.rings.get(0)!.outlineColor.a).toBeLessThan(0.5);
  // At a zoom of 1.5, a viewport of 400 by 400 measures 600 by 600, and the outermost ring lies 1
  // inside each edge, which leaves 598.
  one.width = 400;
  one.resizes.tell();
  await expect.poll(() => one.shows.rings.get(0)!.rect).toEqual({ x: 1, y: 1, width: 598, height: 598 });

  // The second page's conversation is not working, so the frame disappears instead of moving
  // along.
  await cursor.restOn(two.driver);
  expect([one.shows.rings.size, two.shows.rings.size]).toEqual([0, 0]);
  await cursor.restOn(one.driver);
  // The second window still reports the work, so the frame must outlast this. Closing that window
  // then counts as the end of its report.
  working.workEnds(firstWindow, 'one');
  await timers.pass(100);
  expect(one.shows.rings.size).toBe(4);
  working.windowClosed(secondWindow);
  await timers.pass(100);
  expect(one.shows.rings.size).toBe(0);
});
