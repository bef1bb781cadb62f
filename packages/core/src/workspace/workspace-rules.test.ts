/*
 * Checks the workspace's address matching, typing delay, start values and menu links without a
 * real clock, comparing complete lists so that order and extra entries count.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { isCurrentNavigationApp } from './navigation-apps';
import { createQuickStart } from './quick-start';
import { createTypingPause } from './typing-pause';
import { userMenuMoreLinks } from './user-menu-more-links';

test('an app is selected at its own address and at those below it', () => {
  // '/boards' begins with the same letters but is another address, so a bare prefix comparison
  // would fail here.
  const current = ['/board', '/board/7', '/boards', '/'].map((path) =>
    isCurrentNavigationApp(path, '/board'),
  );
  expect(current).toEqual([true, true, false, false]);
});

test('a typing pause calls the newest function once with the last value', async () => {
  const timers = createHandTimers();
  const acts: string[] = [];
  const pause = createTypingPause<string | undefined>((value) => acts.push(`old ${value}`), { timers });
  for (const value of ['a', 'ab', 'abc']) {
    pause.typed(value);
    await timers.pass(100);
  }
  pause.callWith((value) => acts.push(`new ${value}`));
  // The loop's last 100 already counts, so the call comes 100 + 199 + 1 = 300 after 'abc'. Without
  // a restart at each value, 'a' would have reached the old function as the loop ended.
  await timers.pass(199);
  expect(acts).toEqual([]);
  await timers.pass(1);
  expect(acts).toEqual(['new abc']);

  // Undefined is a value like any other here, so it cannot signal that nothing is waiting.
  pause.typed(undefined);
  pause.flush();
  pause.flush();
  pause.typed('dropped');
  pause.stop();
  await timers.pass(1000);
  expect(acts).toEqual(['new abc', 'new undefined']);
});

test('start values can be read only once', () => {
  const quickStart = createQuickStart({ agent: 'a' });
  expect([quickStart.take(), quickStart.take()]).toEqual([{ agent: 'a' }, {}]);
  expect(createQuickStart().take()).toEqual({});
});

test('only a super admin sees the link to the admin panel, at the end of the list', () => {
  // The download page comes first because userMenuMoreLinks puts it before the settings links.
  const paths = ['/download', '/privacy-policy', '/terms-and-conditions', '/docs', '/pricing'];
  expect(userMenuMoreLinks({ isSuperAdmin: false }).map(({ path }) => path)).toEqual(paths);
  expect(userMenuMoreLinks({ isSuperAdmin: true }).map(({ path }) => path)).toEqual([...paths, '/admin']);
});
