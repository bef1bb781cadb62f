/*
 * Tests how the File Menu and the page work together over a fake desktop bridge. In one direction
 * the page reports which items it offers, and in the other a chosen item comes back as a move to
 * an address or as a sign-out request. The key for a new window and the history state that asks
 * for a new item are checked as plain functions, without a bridge.
 */
import { asksForANewItem } from '@velmora/shell/new-item-request';
import { describe, expect, test } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { followPageMenuActions, signOutRequestsOf } from './follow-page-menu-actions';
import { isNewWindowKey } from './new-window-key';
import { pageMenuActions } from './page-menu-actions';
import { reportPageActions } from './report-page-actions';

test('the main process is told what the page offers, at the start and at each change', () => {
  const { desktop, calls } = createFakeDesktopBridge();
  const page = new EventTarget() as Window;
  const shell = createStore(() => ({ shellDrawn: false }));
  // Read afresh at each report, so `goes` sets it before it dispatches the event.
  let online = true;
  const goes = (to: 'online' | 'offline') => {
    online = to === 'online';
    page.dispatchEvent(new Event(to));
  };
  const stop = reportPageActions({
    pageActions: () => pageMenuActions({ ...shell.getState(), online }),
    shellRail: shell,
    page,
    menus: desktop.titleBarMenus,
  });

  // Without a shell the list is empty whether online or not, so these two events add no report.
  goes('offline');
  goes('online');
  shell.setState({ shellDrawn: true });
  // The store still notifies its subscribers here, because `{}` is a new object. The report is
  // held back only because the list has the same items as the last one.
  shell.setState({});
  goes('offline');
  goes('offline');
  goes('online');
  shell.setState({ shellDrawn: false });
  stop();
  // Both changes come after `stop` and would add a report if the store or the page were still
  // being followed.
  shell.setState({ shellDrawn: true });
  goes('offline');

  const full = [
    'newWindow',
    'newAiConversation',
    'newBoardRow',
    'newCalendarRow',
    'newDatasetRow',
    'newDocument',
    'signOut',
  ];
  // In order: the start, the shell drawn, offline, online again, and the shell hidden.
  expect(calls('titleBarMenus', 'reportPageActions')).toEqual([
    [[]],
    [full],
    [['newWindow', 'newAiConversation', 'signOut']],
    [full],
    [[]],
  ]);
});

test.each([
  ['windows', 'ctrl shift N', true],
  ['linux', 'ctrl shift n', true],
  ['macos', 'meta shift N', true],
  ['windows', 'ctrl alt shift N', false],
  ['windows', 'ctrl shift meta N', false],
  ['windows', 'shift N', false],
  ['windows', 'ctrl n', false],
  ['macos', 'ctrl shift N', false],
] as const)('on %s, %s opens a window: %s', (platform, press, opens) => {
  // The last word is the key and the words before it are the modifiers.
  const held = press.split(' ');
  const event = {
    key: held.at(-1)!,
    ctrlKey: held.includes('ctrl'),
    metaKey: held.includes('meta'),
    shiftKey: held.includes('shift'),
    altKey: held.includes('alt'),
  };
  expect(isNewWindowKey(event, platform)).toBe(opens);
});

describe('an item that the person chose in the File Menu', () => {
  // Each row has the action, the current path and the expected address. A view that is open is
  // kept but its row is dropped, so `/dataset/7/data/9` gives `/dataset/7`. A path of another app,
  // or one such as `/board/setting/7`, gives the app's own address.
  test.each([
    ['newAiConversation', '/ai-agent/conversation/7', '/ai-agent/conversation'],
    ['newCalendarRow', '/calendar/7', '/calendar/7'],
    ['newDocument', '/document/plan', '/document'],
    ['newBoardRow', '/calendar/7', '/board'],
    ['newBoardRow', '/board/7', '/board/7'],
    ['newBoardRow', '/board/setting/7', '/board'],
    ['newDatasetRow', '/dataset/7', '/dataset/7'],
    ['newDatasetRow', '/dataset/7/data/9', '/dataset/7'],
    ['newDatasetRow', '/', '/dataset'],
  ] as const)('%s, chosen at %s, opens %s with a request for a new item', async (action, path, address) => {
    const { desktop, tell, listeners } = createFakeDesktopBridge();
    const moves: [string, unknown][] = [];
    const stop = followPageMenuActions(
      desktop.titleBarMenus,
      (to, { state }) => moves.push([to, asksForANewItem(state)]),
      () => path,
    );
    tell('titleBarMenus', 'onPageAction', action);
    // Must not cause a move, so the list below has exactly one entry.
    tell('titleBarMenus', 'onPageAction', 'signOut');
    await expect.poll(() => moves).toEqual([[address, true]]);
    stop();
    expect(listeners('titleBarMenus', 'onPageAction')).toBe(0);
  });

  test('only 登出 reaches the shell as a sign-out request', () => {
    const { desktop, tell, listeners } = createFakeDesktopBridge();
    let wishes = 0;
    const stop = signOutRequestsOf(desktop.titleBarMenus)(() => (wishes += 1));
    tell('titleBarMenus', 'onPageAction', 'newDocument');
    tell('titleBarMenus', 'onPageAction', 'signOut');
    expect(wishes).toBe(1);
    stop();
    expect(listeners('titleBarMenus', 'onPageAction')).toBe(0);
  });

  // Even a truthy value under `newItem` is refused if it is a string such as `yes`.
  test.each([undefined, null, 'newItem', {}, { newItem: 'yes' }, { idx: 2 }])(
    'a history state of %j requests no new item',
    (state) => expect(asksForANewItem(state)).toBe(false),
  );
});
