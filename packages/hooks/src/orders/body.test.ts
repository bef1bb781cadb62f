import { pageChannelName } from '@velmora/core/document/page-channel';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createUnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { openBodyWindow } from '@velmora/test-kit/document/body-window';
import { createHandRoom } from '@velmora/test-kit/editor/hand-room';
import { findBrokenOrder, type OrderParts } from '@velmora/test-kit/site/every-order';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
// This feature declares the type of its service.
import type {} from '../../../../practice-site/src/features/document/feature';
import { createBackgroundSender } from '../live-body/background-sender';

const BROADCAST_TAKES_MS = 300;
/** If two people write in the same moment, the copy may lack the words of one until the next change. */
const APART_MS = 1500;

// Each change of a colleague sends an event to it.
beforeAll(() => void vi.stubGlobal('document', new EventTarget()));
// The files that run after this one share its globals and the program's clock, which `openBodyWindow` sets.
afterAll(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** A page that this person and a colleague have open. */
async function openPage({ site, http, elsewhere, timers, pass, rest }: OrderParts) {
  const { pages } = site.services;
  const id = pages.make({ personId: 'lin', content: bodyOf('原文') });
  const room = createHandRoom([]);
  const { broadcast } = site.live;
  site.live.broadcast = (channel, event, data, socketId) => {
    if (channel !== pageChannelName(id)) return broadcast(channel, event, data, socketId);
    timers.after(BROADCAST_TAKES_MS, () => room.send(`.${event}`, data));
  };
  const pageOf = (http: HttpClient) => ({
    http,
    room,
    timers,
    backgroundSender: createBackgroundSender({
      unsavedWork: createUnsavedWork(),
      signOutHasBegun: () => false,
      timers,
    }),
  });
  const myPage = pageOf(http);
  let mine = await openBodyWindow(id, myPage);
  const theirs = await openBodyWindow(id, pageOf(elsewhere));
  await rest(3000);
  return {
    mine: () => mine,
    theirs,
    async apart(step: () => unknown) {
      await pass(APART_MS);
      const result = step();
      await pass(APART_MS);
      return result;
    },
    async again() {
      mine.live.stop();
      mine = await openBodyWindow(id, myPage);
    },
    /** Closes everything. Returns the lines as the site, its copy and both windows have them. */
    end() {
      const all = {
        stored: pages.lines(id),
        copy: pages.cachedLines(id),
        mine: mine.lines(),
        theirs: theirs.lines(),
      };
      mine.live.stop();
      theirs.live.stop();
      site.live.broadcast = broadcast;
      return all;
    },
  };
}
const areSame = (all: object) => new Set(Object.values(all).map((lines) => JSON.stringify(lines))).size === 1;

// Other people, the search and the public page read the copy that the site holds.
test("the site's copy of a page holds what the page does, after two people have written and deleted", async () => {
  const found = await findBrokenOrder({
    failedOnce: ['theyWrite, erase'],
    upTo: 3,
    random: 60,
    async open(parts) {
      const { mine, theirs, apart, end } = await openPage(parts);
      return {
        steps: {
          write: () => !mine().lines().includes('我的') && mine().write('我的'),
          erase: () => mine().erase('別人的'),
          theyWrite: () => !theirs.lines().includes('別人的') && apart(() => theirs.write('別人的')),
          theyErase: () => apart(() => theirs.erase('我的')),
        },
        fault() {
          const all = end();
          return areSame(all) ? null : all;
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});

// `again` leaves the page and opens it again.
test('what was written into a page is in it once, however often the page was left', async () => {
  const found = await findBrokenOrder({
    failedOnce: ['write, theyWrite, again'],
    upTo: 3,
    random: 60,
    // A copy whose save takes seconds may replace a newer one of a colleague.
    holds: (method, path) => method === 'POST' && path.endsWith('/updates'),
    async open(parts) {
      const { mine, theirs, apart, again, end } = await openPage(parts);
      const written: string[] = [];
      const writeIn = (body: typeof theirs) => {
        written.push(`第 ${written.length} 行`);
        body.write(written.at(-1)!);
      };
      return {
        steps: { write: () => writeIn(mine()), theyWrite: () => apart(() => writeIn(theirs)), again },
        fault() {
          const all = end();
          const isWhole = ['原文', ...written].toSorted().join() === all.stored.toSorted().join();
          return isWhole && areSame(all) ? null : { written, ...all };
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
