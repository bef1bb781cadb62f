import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createLoadingBarStore } from './loading-bar-store';

function setUp() {
  const timers = createHandTimers();
  const store = createLoadingBarStore(timers);
  const shown = () => {
    const { visible, progress } = store.getState();
    return visible ? Math.round(progress * 100) / 100 : null;
  };
  return { timers, shown, ...store.getState() };
}

test('a fast navigation shows no bar, and for a slow one it grows, fills and disappears', async () => {
  const { timers, shown, start, finish } = setUp();
  start();
  await timers.pass(100);
  finish();
  await timers.pass(500);
  expect(shown()).toBe(null);

  start();
  await timers.pass(149);
  expect(shown()).toBe(null);
  await timers.pass(1);
  expect(shown()).toBe(10);
  await timers.pass(600);
  expect(shown()).toBe(49.04);
  await timers.pass(600_000);
  expect(shown()).toBeLessThanOrEqual(90);

  finish();
  expect(shown()).toBe(100);
  await timers.pass(300);
  expect(shown()).toBe(null);
});

test('overlapping navigations end with the last finish, and a start during the fade begins a new bar', async () => {
  const { timers, shown, start, finish } = setUp();
  start();
  start();
  await timers.pass(150);
  finish();
  expect(shown()).toBe(10);
  finish();
  finish();
  expect(shown()).toBe(100);

  await timers.pass(100);
  start();
  expect(shown()).toBe(null);
  // The old fade ends during this time, and must not affect the new navigation.
  await timers.pass(250);
  expect(shown()).toBe(10);
  finish();
  expect(shown()).toBe(100);
});
