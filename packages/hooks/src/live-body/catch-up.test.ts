import { SUBSCRIBED_EVENT } from '@velmora/core/web/collab/collab-socket';
import { createHandRoom } from '@velmora/test-kit/editor/hand-room';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test, vi } from 'vitest';
import { startCatchUp } from './catch-up';

function openCatchUp({ joins = true } = {}) {
  const room = createHandRoom([]);
  const timers = createHandTimers();
  const body = { hasGap: false };
  const readAgain = vi.fn(async () => {});
  const hasGap = () => body.hasGap;
  const catchUp = startCatchUp({ channel: room.join('lin'), event: '.updated', hasGap, readAgain, timers });
  if (joins) room.send(SUBSCRIBED_EVENT, {});
  catchUp.loading();
  return { room, timers, body, readAgain, catchUp };
}

test('updates that arrive during the read are applied after it, and only a reconnect causes another read', async () => {
  const { room, timers, readAgain, catchUp } = openCatchUp();
  room.send('.updated', { payload: 'early' });
  const applied: string[] = [];
  catchUp.loaded((payload) => applied.push(payload));
  await timers.pass(60_000);
  expect(applied).toEqual(['early']);
  expect(readAgain).not.toHaveBeenCalled();

  room.send(SUBSCRIBED_EVENT, {});
  await timers.pass(60_000);
  expect(readAgain).toHaveBeenCalledOnce();
});

test('a gap that is filled causes no read, and one that stays causes only a few', async () => {
  const { timers, body, readAgain, catchUp } = openCatchUp();
  catchUp.loaded(() => {});
  body.hasGap = true;
  catchUp.received();
  body.hasGap = false;
  await timers.pass(60_000);
  expect(readAgain).not.toHaveBeenCalled();

  body.hasGap = true;
  catchUp.received();
  await timers.pass(3_600_000);
  expect(readAgain).toHaveBeenCalledTimes(5);
});

test.each([
  { joins: 'during the read', isSynced: false, reads: 1 },
  { joins: 'after the read', isSynced: false, reads: 1 },
  { joins: 'during the read', isSynced: true, reads: 0 },
  { joins: 'after the read', isSynced: true, reads: 0 },
])(
  'if the channel is joined $joins (updates also synced: $isSynced), $reads more reads follow',
  async (given) => {
    const { room, timers, readAgain, catchUp } = openCatchUp({ joins: false });
    if (given.joins === 'during the read') room.send(SUBSCRIBED_EVENT, {});
    catchUp.loaded(() => {}, given.isSynced);
    if (given.joins === 'after the read') room.send(SUBSCRIBED_EVENT, {});
    await timers.pass(60_000);
    expect(readAgain).toHaveBeenCalledTimes(given.reads);
  },
);
