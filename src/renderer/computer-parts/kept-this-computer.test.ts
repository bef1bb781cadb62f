/*
 * Checks how the stored computer id gives way to the site's id, without a network or real time.
 * `device` plays the browser's storage and its connection, the queue of `answers` plays the site,
 * and the timers are moved by hand. A test asks for the id, changes the connection or lets the
 * site respond, and then compares what the subscribers heard with what `device` holds.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { createListeners } from '@velmora/core/async/listeners';
import { ownerCopyOver, type StoredCopy } from '@velmora/core/web/owner-copy/owner-copy';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { keptThisComputer } from './kept-this-computer';

/** `answers` are the site's responses, one for each request. */
function start(
  kept: StoredCopy | undefined,
  answers: (string | Error | Promise<string>)[],
  { online = false } = {},
) {
  const device = { kept, online, writes: 0 };
  const changes = createListeners<[boolean]>();
  const timers = createHandTimers();
  const copy = ownerCopyOver<string>({
    name: crypto.randomUUID(),
    read: async () => device.kept,
    // Only the innermost function changes `device`, so `writes` counts the ids that were stored,
    // not the writes that were merely begun.
    beginPut: () => async () => async (stored) =>
      void Object.assign(device, { kept: stored, writes: device.writes + 1 }),
    delete: async () => void (device.kept = undefined),
  });
  const computer = keptThisComputer({
    thisComputer: {
      async id() {
        // Fails before `shift`, so a request made offline uses up no answer.
        if (!device.online) throw new TypeError('Failed to fetch');
        const answer = answers.shift()!;
        if (answer instanceof Error) throw answer;
        return answer;
      },
    },
    copy,
    ownerId: () => 'lin',
    connectivity: { isOnline: () => device.online, subscribe: changes.on },
    timers,
  });
  const heard: string[] = [];
  computer.subscribe((id) => heard.push(id));
  async function comeOnline() {
    device.online = true;
    changes.tell(true);
    await timers.pass(10 * 60_000);
  }
  return { computer, device, copy, heard, comeOnline };
}

const OLD = { ownerId: 'lin', value: 'old' };
const refusal = (status: number) => new HttpError(status, 'Refused.');

test.each([
  ['the same id', ['old'], [], 'old'],
  ['another id', ['new'], ['new'], 'new'],
  ['another id after two failures', [refusal(503), new TypeError('Failed to fetch'), 'new'], ['new'], 'new'],
  ['a refusal', [refusal(404)], [], 'old'],
])(
  'without a connection the stored id is used, and then the site returns %s',
  async (_, said, told, keptInTheEnd) => {
    // The extra entry must still be queued at the end. A check that went on after a final response
    // would take it, and the length would be 0 instead of 1.
    const answers = [...said, 'one ask too many'];
    const { computer, device, heard, comeOnline } = start(OLD, answers);
    expect([await computer.id(), await computer.id()]).toEqual(['old', 'old']);
    await comeOnline();
    // `told.length` is also the expected number of writes, because an id is stored only if it
    // differs from the kept one.
    expect([heard, device.kept?.value, device.writes, answers.length]).toEqual([
      told,
      keptInTheEnd,
      told.length,
      1,
    ]);
  },
);

test('while the site is slow, the stored id is used at once', async () => {
  let respond!: (id: string) => void;
  const response = new Promise<string>((resolve) => (respond = resolve));
  const { computer, heard } = start(OLD, [response], { online: true });
  expect(await computer.id()).toBe('old');
  respond('new');
  await expect.poll(() => heard).toEqual(['new']);
});

test("another person's id is never used", async () => {
  const theirs = { ownerId: 'chen', value: 'theirs' };
  await expect(start(theirs, []).computer.id()).rejects.toThrow('Failed to fetch');
  expect(await start(theirs, ['own'], { online: true }).computer.id()).toBe('own');
});

test('an id that arrives after a sign-out is not stored', async () => {
  const { computer, device, copy, comeOnline } = start(OLD, ['new']);
  await computer.id();
  // `id` has already begun its write, so clearing the copy must cancel it although `new` arrives
  // later.
  await copy.clear();
  await comeOnline();
  expect(device.kept).toBeUndefined();
});
