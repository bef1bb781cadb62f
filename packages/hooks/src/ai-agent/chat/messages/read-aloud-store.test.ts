/*
 * Checks the order and the times of requests, clips and phases while a reply is read aloud piece
 * by piece. A player and a `speak` function driven by hand timers write into one log, where each
 * entry starts with the second at which it happened. The tests compare that log, which shows that
 * the next piece is requested while the current one plays.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createReadAloudStore } from './read-aloud-store';

/**
 * Each clip plays for 10 s. Requesting it takes 1 s, or 15 s if the text is "slow". Other texts name how the clip ends.
 */
function readAloud(...pieces: string[]) {
  const timers = createHandTimers(0);
  const wait = (seconds: number) => new Promise<void>((resolve) => timers.after(seconds * 1000, resolve));
  const log: string[] = [];
  const note = (what: string) => void log.push(`${timers.now() / 1000} ${what}`);

  const store = createReadAloudStore({
    async play({ audio }) {
      note(`play ${audio}`);
      if (audio === 'unplayable') throw new Error('NotSupportedError');
      await wait(10);
      return audio === 'interrupted' ? 'stopped' : 'ended';
    },
    stop: () => note('stop'),
  });
  // Other state changes are left out, so the log has one entry for each change of phase.
  store.subscribe(({ reading }, before) => {
    if (reading?.phase !== before.reading?.phase) note(reading?.phase ?? 'idle');
  });
  const speak = async (piece: string) => {
    note(`ask ${piece}`);
    await wait(piece === 'slow' ? 15 : 1);
    if (piece === 'refused') throw new Error('refused');
    return { audio: piece, mime: 'audio/wav' };
  };
  const start = (prepared?: number) => store.getState().start({ key: 'm', pieces, rate: 1, speak }, prepared);
  return { state: store.getState, start, log, pass: (seconds: number) => timers.pass(seconds * 1000) };
}

const FAILED = '無法朗讀這則回覆。';

// In the second case b is requested at 1, while a plays until 11. The slow piece is requested at
// 11 and arrives at 26, but b ends at 21, so the phase is "loading" for 5 s. In the third case the
// refusal at 2 cuts off a, which would play until 11, and c is never requested.
test.each([
  [[], '0 idle', null],
  [
    ['a', 'b', 'slow'],
    '0 ask a, 1 playing, 1 play a, 1 ask b, 11 play b, 11 ask slow, 21 loading, 26 playing, 26 play slow, 36 idle',
    null,
  ],
  [['a', 'refused', 'c'], '0 ask a, 1 playing, 1 play a, 1 ask refused, 2 stop, 2 idle', FAILED],
  [['unplayable'], '0 ask unplayable, 1 playing, 1 play unplayable, 1 stop, 1 idle', FAILED],
  [['interrupted', 'b'], '0 ask interrupted, 1 playing, 1 play interrupted, 1 ask b, 11 idle', null],
])('the requests and clips for reading %j', async (pieces, course, failure) => {
  const { state, start, log, pass } = readAloud(...pieces);
  // The reading waits for the hand timers, so time has to pass while it runs. Awaiting `start`
  // first would never end.
  await Promise.all([start(), pass(100)]);
  expect([log.join(', '), state().failure]).toEqual([`0 loading, ${course}`, failure]);
});

test('after a stop no more clips are requested or played, and the older reading can neither start nor fail', async () => {
  const { state, start, log, pass } = readAloud('a', 'b');
  const older = state().prepare('m');
  const reading = start(older);
  // Stops while a is still being requested, so its audio arrives at 1 for a reading that is over
  // and is not played.
  state().stop();
  state().prepare('other');
  await Promise.all([reading, start(older), pass(100)]);
  // `older` was replaced by the later `prepare`, so this failure must not reach the reading of
  // "other".
  state().fail('太晚了', older);
  expect(log.filter((line) => /ask|play/.test(line))).toEqual(['0 ask a']);
  expect(state()).toMatchObject({ reading: { key: 'other' }, failure: null });
});
