/*
 * Runs the workspace socket against a practice site that is started anew for each test. `windowOf`
 * signs a person in, reads the start-up data and returns a connected socket; the test then joins
 * channels on it and broadcasts from the site's side. Events arrive at some later moment, so the
 * tests poll for them. The pauses before a repeated join run on hand timers that a test moves
 * forward itself, while the library keeps its own timers for reconnecting.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../../../../../practice-site/src/practice-site';
import { call } from '../../http/endpoint';
import { createHttpClient } from '../../http/http-client';
import { NoResponseError } from '../../http/request-failures';
import { startUpDataEndpoint } from '../start-up/start-up-data';
import type { CollabSocket } from './collab-socket';
import { createJoinRetries } from './join-retries';
import { BEGIN_ANEW_MS } from './live-socket';
import { createWorkspaceSocket } from './workspace-socket';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';

let site: PracticeSite;
let sockets: CollabSocket[];
let pageChannel: string;

beforeEach(async () => {
  site = await startPracticeSite({ seeds: ['notifications'] });
  const pageId = site.services.pages.make({
    personId: 'lin',
    projectId: SEEDED_PROJECTS.atrium,
    title: '計畫',
  });
  pageChannel = `document.page.${pageId}`;
  sockets = [];
});
afterEach(async () => {
  // The sockets go first, because the library would otherwise keep trying to reach a site that has
  // closed.
  for (const socket of sockets) socket.disconnect();
  await site.close();
});

/** A connected window of this person. */
async function windowOf(person: string, timers = createHandTimers()) {
  // Both functions in `tokens` read this variable at each call, so a token set by `renew` is used
  // from the next request on.
  let token = site.tokens.signIn(person).access_token;
  const tokens = { token: () => token, ensure: async () => token };
  const http = createHttpClient({ baseUrl: site.address, tokens, fetch });
  const { broadcast } = await call(http, startUpDataEndpoint);
  const socket = await createWorkspaceSocket(broadcast, http, timers);
  sockets.push(socket);
  // Tests pass this id on as the connection to leave out. While it is still undefined, nobody
  // would be left out.
  await expect.poll(() => socket.socketId()).toBeDefined();
  return { socket, renew: () => (token = site.tokens.signIn(person).access_token) };
}

test('only the person can join their private channel, and a change is not reported to the connection that made it', async () => {
  const [lin, chen] = [await windowOf('lin'), await windowOf('chen')];
  const heard: unknown[] = [];
  const saved = (row: { id: number }) => heard.push(row);
  lin.socket.join('App.User.User.lin').listen('.row.updated', saved);
  chen.socket.join('App.User.User.lin').listen('.row.updated', () => heard.push('overheard'));
  await expect.poll(() => site.live.channels()).toEqual(['private-App.User.User.lin']);
  await expect.poll(() => site.asked.filter(({ path }) => path === '/broadcasting/auth')).toHaveLength(2);

  const tell = (id: number, except?: string) =>
    site.live.broadcast('App.User.User.lin', 'row.updated', { id }, except);
  // Event 1 leaves out lin's own connection and event 2 leaves out nobody. As events arrive in
  // order, a list that holds only id 2 proves that 1 was not sent to it.
  tell(1, lin.socket.socketId());
  tell(2);
  await expect.poll(() => heard).toEqual([{ id: 2 }]);

  const noticed = vi.fn();
  // `join` wraps the same library channel anew, and `stopListening` still works because `saved`
  // itself was bound there. A handler given to `listenToAll` can only be removed through the
  // wrapper that added it.
  lin.socket.join('App.User.User.lin').stopListening('.row.updated', saved).listenToAll(noticed);
  tell(3);
  await expect.poll(() => noticed.mock.calls).toEqual([[{ id: 3 }, 'row.updated']]);
  expect(heard).toHaveLength(1);
});

test('the members of a presence channel see who joins and leaves, and can send events to each other', async () => {
  const [lin, chen, chenAgain] = [await windowOf('lin'), await windowOf('chen'), await windowOf('chen')];
  const seen: unknown[] = [];
  lin.socket
    .joinPresence(pageChannel)
    .here((members) => seen.push(members))
    .joining((member) => seen.push(['came', member]))
    .leaving((member) => seen.push(['left', member]))
    .listenForWhisper('awareness', (body, { user_id }) => seen.push([user_id, body]));
  // Chen's windows join only after this, so that lin hears of chen through `joining` and not in
  // the first list.
  await expect.poll(() => seen).toEqual([[{ id: 'lin', name: '林怡君' }]]);

  const here = vi.fn();
  const page = chen.socket.joinPresence(pageChannel).here(here);
  await expect.poll(() => here).toHaveBeenCalledOnce();
  // The server ignores an event of this size without an error.
  page.whisper('awareness', { at: 'x'.repeat(200_000) });
  page.whisper('awareness', { at: 7 });
  const later = vi.fn();
  // This channel is already subscribed, so `here` has to call the handler by itself. In chen's
  // other window the subscription event does it. Both count 2 members, because chen's two
  // connections are one person.
  chen.socket.joinPresence(pageChannel).here(later);
  chenAgain.socket.joinPresence(pageChannel).here(later);
  await expect.poll(() => later).toHaveBeenCalledTimes(2);
  expect(later.mock.calls.map(([members]) => (members as object[]).length)).toEqual([2, 2]);

  chenAgain.socket.leave(pageChannel);
  chen.socket.leave(pageChannel);
  const member = { id: 'chen', name: '陳柏翰' };
  await expect
    .poll(() => seen.slice(1))
    .toEqual([
      ['came', member],
      ['chen', { at: 7 }],
      ['left', member],
    ]);
});

test('a channel that is left before it was joined keeps no listeners', async () => {
  const { socket } = await windowOf('lin');
  const [first, second] = [vi.fn(), vi.fn()];
  socket.join('App.User.User.lin').listen('.asked', first);
  socket.leave('App.User.User.lin');
  socket.join('App.User.User.lin').listen('.asked', second);
  await expect.poll(() => site.live.channels()).toHaveLength(1);
  // `first` was bound earlier on the same channel name, so if `leave` had kept it, it would have
  // been called by the time `second` is.
  site.live.broadcast('App.User.User.lin', 'asked', {});
  await expect.poll(() => second).toHaveBeenCalledOnce();
  expect(first).not.toHaveBeenCalled();
});

test('after a lost connection the channels are joined again with the current token, and a closed socket stays closed', async () => {
  const { socket, renew } = await windowOf('lin');
  socket.join('App.User.User.lin');
  await expect.poll(() => site.live.channels()).toHaveLength(1);
  const renewed = renew();
  site.live.cut();
  // The drop to zero must be seen first, or the wait for one channel below could be met by the old
  // connection.
  await expect.poll(() => site.live.channels()).toHaveLength(0);
  await expect.poll(() => socket.socketId()).toBeUndefined();
  await expect.poll(() => site.live.channels()).toHaveLength(1);
  expect(site.asked.at(-1)).toMatchObject({
    path: '/broadcasting/auth',
    headers: { authorization: `Bearer ${renewed}` },
  });

  socket.disconnect();
  socket.resume();
  await expect.poll(() => site.live.channels()).toHaveLength(0);
  expect(socket.socketId()).toBeUndefined();
});

test('after a gap that nobody has noticed, the connection is back within 15 seconds', async () => {
  const { socket } = await windowOf('lin');
  // These are the library's own timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  site.live.pause();
  await expect.poll(() => site.live.refusals()).toBe(1);
  vi.advanceTimersByTime(BEGIN_ANEW_MS / 2);
  await expect.poll(() => site.live.refusals()).toBe(2);
  site.live.resume();
  // The two halves of 15 seconds add up to `BEGIN_ANEW_MS`. Then the library reports
  // "unavailable", and `resume`, which is bound to that event, disconnects and connects at once.
  vi.advanceTimersByTime(BEGIN_ANEW_MS / 2);
  // By itself, the library would wait for 15 seconds more.
  await expect.poll(() => socket.socketId(), { timeout: 10_000 }).toBeDefined();
});

test('a channel whose authorization got no response is joined again', async () => {
  const timers = createHandTimers();
  const join = vi.fn();
  createJoinRetries(join, timers).failed(pageChannel, new NoResponseError());
  await timers.pass(1000);
  expect(join).toHaveBeenCalledWith(pageChannel);
});

test('a failed authorization is repeated with increasing pauses, but not after a refusal or after leaving', async () => {
  const timers = createHandTimers();
  const waits = vi.spyOn(timers, 'after');
  const { socket } = await windowOf('lin', timers);
  const path = '/broadcasting/auth';
  const statuses = () => site.asked.filter((request) => request.path === path).map(({ status }) => status);
  const waitsSoFar = () => waits.mock.calls.map(([ms]) => ms);

  socket.join('App.User.User.chen');
  await expect.poll(statuses).toEqual([403]);
  // The 403 above planned no retry, so the first wait belongs to lin's channel. Two failures give
  // pauses of 1000 and 2000 ms, and the third request succeeds.
  site.disturb({ path, answer: { status: 500 }, times: 2 });
  socket.join('App.User.User.lin');
  await expect.poll(waitsSoFar).toEqual([1000]);
  await timers.pass(1000);
  await expect.poll(waitsSoFar).toEqual([1000, 2000]);
  await timers.pass(2000);
  await expect.poll(() => site.live.channels()).toEqual(['private-App.User.User.lin']);

  site.disturb({ path, answer: { status: 429 }, times: 1 });
  socket.joinPresence(pageChannel);
  // Failures are counted for each channel, so this one starts at 1000 again.
  await expect.poll(waitsSoFar).toEqual([1000, 2000, 1000]);
  const askedBefore = statuses().length;
  socket.leave(pageChannel);
  // Far more than the planned 1000 ms. Had `leave` not cancelled the retry, it would be due now;
  // the single 200 at the end comes from the new join.
  await timers.pass(60_000);
  socket.joinPresence(pageChannel);
  await expect.poll(() => site.live.channels()).toHaveLength(2);
  expect(statuses().slice(askedBefore)).toEqual([200]);
});
