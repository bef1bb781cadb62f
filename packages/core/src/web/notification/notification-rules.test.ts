/*
 * Checks the rules for what a notification may open, how its age is shown and how the permission
 * store reacts to the browser. The link functions and `bellTimeOf` are called directly with
 * accepted and refused input. For the permission, `permissionOf` builds a new store over a fake
 * environment, so no test depends on a real browser or on the state left by another.
 */
import { expect, test, vi } from 'vitest';
import { bellTimeOf } from './bell-time-of';
import {
  notificationLinkOf,
  notificationOutsideLinkOf,
  outsideLinkOf,
  workspaceLinkOf,
} from './notification-links';
import { createNotificationPermissionStore } from './notification-permission-store';

test('a notification opens only apps of the workspace within the program', () => {
  for (const path of ['/document/3?tab=a', '/board', '/settings#a']) expect(workspaceLinkOf(path)).toBe(path);
  // In order: two slashes, a backslash, a space and a line break, then a name that is no app of
  // the workspace, an empty name, a path without its leading slash, and a value that is not text.
  for (const path of [
    '//document/3',
    '/\\document',
    '/document/a b',
    '/document\n',
    '/pricing',
    '/',
    'board',
    null,
  ]) {
    expect(workspaceLinkOf(path), String(path)).toBeNull();
  }
  expect(notificationLinkOf({ app: 'link', path: '/board' })).toBe('/board');
  // The path is fine here, so the null comes from `app` alone.
  expect(notificationLinkOf({ app: 'calendar', path: '/board' })).toBeNull();
  expect(notificationLinkOf(null)).toBeNull();
});

test('a notification opens only normal web addresses in the browser', () => {
  // The scheme may be in capitals, and the address is returned exactly as it was given, not in the
  // normal form of the URL parser.
  for (const url of ['https://a.example/b?c#d', 'HTTP://a.example']) expect(outsideLinkOf(url)).toBe(url);
  for (const url of [
    'https://velmora.example@evil.example',
    'https://a:b@evil.example',
    'https://a.example/b c',
    'https://a.example\\b',
    'https://a.example/\u0000',
    'https:///a.example',
    'javascript:alert(1)//http://a',
    '//a.example',
    'https://[',
    7,
  ]) {
    expect(outsideLinkOf(url), String(url)).toBeNull();
  }
  expect(notificationOutsideLinkOf({ app: 'link', url: 'https://a.example' })).toBe('https://a.example');
});

test('a notification shows its age, or nothing if its time is invalid', () => {
  const now = new Date('2026-10-10T07:25:44Z');
  // From 07:20:44 to 07:25:44 is five minutes. The full time is written in UTC+8, so 07:20 becomes
  // 15:20.
  expect(bellTimeOf('2026-10-10T07:20:44Z', now)).toEqual({ age: '5 分鐘前', full: '2026-10-10 15:20:44' });
  expect([bellTimeOf(null, now), bellTimeOf('soon', now)]).toEqual([null, null]);
});

/**
 * Builds a store over a browser with a fixed permission. The question is answered with `granted`
 * unless a test replaces the mock, and `permission()` keeps its first value even after that.
 */
function permissionOf(permission: NotificationPermission, more: { secure?: boolean; api?: boolean } = {}) {
  const requestPermission = vi.fn(async (): Promise<NotificationPermission> => 'granted');
  const store = createNotificationPermissionStore({
    hasNotificationApi: () => more.api ?? true,
    isSecureContext: () => more.secure ?? true,
    permission: () => permission,
    requestPermission,
  });
  return { store, requestPermission, state: () => store.getState().permissionState };
}

test('a person who has decided is not asked again', async () => {
  for (const [decided, granted] of [
    ['granted', true],
    ['denied', false],
  ] as const) {
    const { store, requestPermission, state } = permissionOf(decided);
    expect(await store.getState().request()).toBe(granted);
    expect([state(), store.getState().permissionGranted]).toEqual([decided, granted]);
    expect(requestPermission).not.toHaveBeenCalled();
  }
  // `permission()` still says `default` after the question, so the `granted` in the store can only
  // come from the answer.
  const open = permissionOf('default');
  expect(await open.store.getState().request()).toBe(true);
  expect(open.state()).toBe('granted');
});

test('if the person cannot be asked, notifications count as refused', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  for (const page of [permissionOf('default', { secure: false }), permissionOf('default', { api: false })]) {
    expect(await page.store.getState().request()).toBe(false);
    expect(page.state()).toBe('denied');
    expect(page.requestPermission).not.toHaveBeenCalled();
  }
  const failing = permissionOf('default');
  failing.requestPermission.mockRejectedValue(new Error('no'));
  expect(await failing.store.getState().request()).toBe(false);
  expect(failing.state()).toBe('denied');
  // The insecure page and the page without the API each warn once, and only the rejected question
  // is logged as an error.
  expect([warn.mock.calls.length, error.mock.calls.length]).toEqual([2, 1]);
  warn.mockRestore();
  error.mockRestore();

  // The environment says `granted`, but without the API `sync` must not rely on that and stores
  // `denied`.
  const without = permissionOf('granted', { api: false });
  without.store.getState().sync();
  expect(without.state()).toBe('denied');
});
