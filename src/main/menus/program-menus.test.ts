/*
 * Tests the menus as a person would use them, against a shell, windows and timers that the test
 * moves by hand. Each test builds its own set, opens a menu and reads it from `shell.popped.menu`,
 * then closes it, with or without the label of a chosen item. The results are read from the
 * messages sent to the page and from what the shell recorded. The promise of an opened menu
 * settles only after the menu has closed, so tests close it before they await it.
 */
import { describe, expect, it } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import type { FileMenuItem } from '../../shared/page-menu-actions';
import type { TitleBar } from '../../shared/title-bar-menus';
import type { MenuItem, MenuRoleItem, PageKey } from '../desktop-shell/desktop-shell';
import { createHandShell, type HandShellOptions, type HandWindow } from '../testing/hand-shell';
import { type DesktopUpdate, NO_UPDATES } from '../updates/desktop-updates';
import { createProgramWindowSet } from '../windows/program-window-set';
import { createWindowControls } from '../windows/window-controls';
import { createProgramMenus } from './program-menus';
import { viewKeyAction } from './view-key-action';

function setUp(options: HandShellOptions = {}, updates: DesktopUpdate = NO_UPDATES) {
  const shell = createHandShell(options);
  const opened: string[] = [];
  const openOutside = (address: string) => void opened.push(address);
  const timers = createHandTimers();
  const windows = createProgramWindowSet({
    shell,
    openOutside,
    icon: () => shell.program.pictureOf('icon'),
    timers,
  });
  const menus = createProgramMenus({
    shell,
    siteAddress: 'https://site.test',
    openOutside,
    updates: () => updates,
    windowControls: createWindowControls(),
    windows,
    timers,
  });
  // The menus are created from the window set, so the set can only get their Menu Bar afterwards.
  // It is attached before the first window opens, and is undefined on systems other than macOS.
  windows.attachMenuBar(menus.menuBar);
  const window = windows.openAWindow() as HandWindow;
  // Lists in order which menu the page was told is open, with null once none is. Page actions go
  // to the same page on another channel and are left out.
  const shown = () =>
    window.page.sent.filter(({ channel }) => channel.endsWith('menus:shown')).map(({ value }) => value);
  return { shell, opened, windows, timers, window, shown, ...menus };
}

/**
 * Separators have no label, so they drop out of the list.
 */
const labels = (template: readonly MenuItem[]) =>
  template.flatMap((item) => ('label' in item ? item.label : []));
/**
 * Counts only items with `enabled` set to false. An item that leaves it out, such as 關閉, is
 * usable.
 */
const greyedOut = (template: readonly MenuItem[]) =>
  template.flatMap((item) => ('label' in item && item.enabled === false ? item.label : []));

/**
 * Everything the File Menu can ask of a page, so with this list none of its items is disabled.
 */
const ONLINE: FileMenuItem[] = [
  'newWindow',
  'newAiConversation',
  'newBoardRow',
  'newCalendarRow',
  'newDatasetRow',
  'newDocument',
  'signOut',
];
/**
 * The pointer positions in the tests below depend on these places: 130 lies on edit (120 to 160)
 * and 210 on help (200 to 240). There is no view button, which one test relies on.
 */
const barOf = (actions: FileMenuItem[] = ONLINE): TitleBar => ({
  buttons: {
    file: { x: 80, y: 2, width: 40, height: 28 },
    edit: { x: 120, y: 2, width: 40, height: 28 },
    help: { x: 200, y: 2, width: 40, height: 28 },
  },
  actions,
});

describe('a menu of the Title Bar', () => {
  it('opens under its button and sends the chosen action to the page', async () => {
    const { shell, titleBarMenus, window, shown, windows } = setUp();
    // Without a zoom, a menu placed by unscaled page coordinates would pass as well.
    windows.pageView(window).zoomIn();
    const zoom = window.page.zoomFactor();
    const done = titleBarMenus.open(window, 'file', barOf());
    // The menu hangs from the button's lower left corner: x is 80, and y is 2 + 28 = 30. Both are
    // scaled by the zoom, so a factor of 1.1 would give 88 and 33.
    expect(shell.popped.menu).toMatchObject({ x: Math.round(80 * zoom), y: Math.round(30 * zoom) });
    expect(labels(shell.popped.menu!.template)).toEqual([
      '新增視窗',
      '新增 AI 對話',
      '新增看板資料',
      '新增行事曆資料',
      '新增資料集資料',
      '新增文檔',
      '關閉',
      '登出',
    ]);
    shell.popped.menu!.close('新增文檔');
    await done;
    expect(shown()).toEqual(['file', null]);
    expect(window.page.sent).toContainEqual({
      channel: 'velmora-desktop:title-bar-menus:page-action',
      value: 'newDocument',
    });
  });

  it('disables what the page does not offer', () => {
    const { shell, titleBarMenus, window } = setUp();
    void titleBarMenus.open(window, 'file', barOf(['newWindow', 'newAiConversation', 'signOut']));
    expect(greyedOut(shell.popped.menu!.template)).toEqual([
      '新增看板資料',
      '新增行事曆資料',
      '新增資料集資料',
      '新增文檔',
    ]);
  });

  it('changes when the pointer moves to another button', async () => {
    const { shell, titleBarMenus, timers, window, shown } = setUp();
    // The pointer is given in screen coordinates and the buttons in those of the page, so the
    // content's corner is added to each position.
    const content = window.contentBounds();
    const done = titleBarMenus.open(window, 'file', barOf());
    Object.assign(shell.pointerAt, { x: content.x + 210, y: content.y + 10 });
    await timers.pass(100);
    expect(labels(shell.popped.menu!.template)).toContain('關於 Velmora');
    // Away from all buttons, the open menu stays as it is, so the list at the end holds no further
    // kind after help.
    Object.assign(shell.pointerAt, { x: content.x + 600, y: content.y + 300 });
    await timers.pass(100);
    shell.popped.menu!.close();
    await done;
    // No null stands between file and help: the page sees one menu change into the other, and
    // `done` covers both.
    expect(shown()).toEqual(['file', 'help', null]);
  });

  it('stays closed for the press that closed it, and opens for the next one', async () => {
    const { shell, titleBarMenus, timers, window } = setUp();
    const content = window.contentBounds();
    // On the edit button, so that closing the menu counts as a press of its own button.
    Object.assign(shell.pointerAt, { x: content.x + 130, y: content.y + 10 });
    const open = () => titleBarMenus.open(window, 'edit', barOf());
    const first = open();
    shell.popped.menu!.close();
    await first;
    // This is the click that the page still gets from the closing press. The request ends without
    // a menu.
    await open();
    expect(shell.popped.menu).toBeUndefined();
    // The ignored request used up the held press, so this one opens although no time has passed.
    const second = open();
    shell.popped.menu!.close();
    await second;
    // Longer than the 300 ms for which a closing press is held, so the next request counts as a
    // new press.
    await timers.pass(500);
    void open();
    expect(shell.popped.menu).toBeDefined();
  });

  it('is closed with its window, and does not open without one', async () => {
    const { shell, titleBarMenus, window, shown } = setUp();
    const done = titleBarMenus.open(window, 'file', barOf());
    shell.popped.menu!.close('關閉');
    await done;
    // No null follows file, because the window is already destroyed when the menu ends.
    expect([window.isDestroyed(), shown()]).toEqual([true, ['file']]);
    await titleBarMenus.open(window, 'file', barOf());
    expect(shell.popped.menu).toBeUndefined();
  });

  it('needs its button on the page', async () => {
    const { titleBarMenus, window } = setUp();
    await expect(titleBarMenus.open(window, 'view', barOf())).rejects.toThrow(
      'The page placed no button for the menu view.',
    );
  });
});

describe('the Help Menu', () => {
  const helpOf = (updates?: DesktopUpdate, options?: HandShellOptions) => {
    const all = setUp(options, updates);
    // Not awaited, since the promise lasts as long as the menu is open. The menu can be read right
    // after the call.
    void all.titleBarMenus.open(all.window, 'help', barOf());
    return { ...all, menu: all.shell.popped.menu! };
  };

  it('shows the details for a request for support, and copies them', async () => {
    const { shell, menu } = helpOf(undefined, { platform: 'freebsd' });
    // The answer is queued before the click, ready for the box that the click will show. Index 1
    // is 複製.
    shell.presses.push(1);
    menu.close('關於 Velmora');
    const details = [
      '版本：0.1.25',
      '建置編號：25',
      '網站：https://site.test',
      'Hand shell：1',
      'No engine：1',
      '作業系統：Linux 1',
    ].join('\n');
    // A click starts work that nobody awaits, so the test polls until the copy has arrived.
    await expect.poll(() => shell.calls).toContain(`copy ${details}`);
  });

  it('only offers to look for updates if the program can replace itself', () => {
    expect(greyedOut(helpOf().menu.template)).toEqual(['檢查更新']);
  });

  // Each row gives the pressed button and the number of restarts expected from it: 0 agrees and
  // restarts once, 1 postpones.
  it.each([
    [0, 1],
    [1, 0],
  ])('restarts into a ready update only if the person agrees (button %i)', async (button, restarts) => {
    const calls: string[] = [];
    const { shell, menu } = helpOf({
      ...NO_UPDATES,
      canCheck: true,
      checkNow: () => Promise.resolve({ kind: 'ready', update: { version: '2', way: 'prepared' } }),
      restartNow: () => void calls.push('restart'),
    });
    shell.presses.push(button);
    menu.close('檢查更新');
    await expect.poll(() => shell.askedBoxes).toHaveLength(1);
    expect(shell.askedBoxes[0]!.buttons).toEqual(['立即重新啟動', '稍後']);
    // The box is recorded when it is asked, and a restart can only follow its answer, so the
    // waiting code gets another turn before the calls are counted.
    await Promise.resolve();
    expect(calls).toHaveLength(restarts);
  });
});

describe('the Menu Bar', () => {
  const fileItems = (template: readonly MenuItem[] | null) =>
    template!.flatMap((item) => ('submenu' in item && item.label === '檔案' ? item.submenu : []));

  it('undoes in the page when the page has the focus, and otherwise leaves it to the system', () => {
    const { shell, window } = setUp({ platform: 'darwin' });
    const items = shell.applicationMenu.template!.flatMap((item) => ('submenu' in item ? item.submenu : []));
    const undo = items.find((item) => 'label' in item && item.label === '復原');
    expect(undo).toMatchObject({ role: 'undo', accelerator: 'CmdOrCtrl+Z' });
    // Calls what the item does while the page has the focus. In other text boxes, its `role`
    // applies.
    (undo as MenuRoleItem).inPage!();
    expect(window.page.sent).toContainEqual({
      channel: 'velmora-desktop:title-bar-menus:page-action',
      value: 'undo',
    });
  });

  it('only exists on macOS, where it belongs to the window that was used last', () => {
    expect(setUp().menuBar).toBeUndefined();
    const { shell, windows, window } = setUp({ platform: 'darwin' });
    expect(labels(shell.applicationMenu.template!)).toEqual(['Velmora', '檔案', '編輯', '檢視', '說明']);
    windows.pageActionsOf.set(window, ONLINE);
    // The new window has no entry in `pageActionsOf`, so the bar is shown with an empty list and
    // the page's items are disabled.
    windows.openAWindow();
    expect(greyedOut(fileItems(shell.applicationMenu.template))).toContain('新增文檔');
    // Makes the first window the last used one again, which brings back its offered actions.
    window.pressed();
    expect(greyedOut(fileItems(shell.applicationMenu.template))).toEqual([]);
  });
});

describe('the keys of the View Menu', () => {
  const ctrl = { control: true };
  const cmd = { meta: true };
  // Undefined means that the key is none of the View Menu's. Shift is accepted where it types the
  // character, as for + and _, but not with 0. On macOS, F with both Ctrl and Cmd is full screen,
  // which is why `isFindKey` refuses Ctrl there.
  it.each<[string, Partial<PageKey>, string | undefined]>([
    ['win32', { key: '=', ...ctrl }, 'zoomIn'],
    ['win32', { key: '+', ...ctrl, shift: true }, 'zoomIn'],
    ['linux', { key: '-', ...ctrl }, 'zoomOut'],
    ['linux', { key: '_', ...ctrl, shift: true }, 'zoomOut'],
    ['win32', { key: '0', ...ctrl }, 'resetZoom'],
    ['win32', { key: '0', ...ctrl, shift: true }, undefined],
    ['win32', { key: '=', ...ctrl, alt: true }, undefined],
    ['win32', { key: '=', ...cmd }, undefined],
    ['win32', { key: 'F11' }, 'toggleFullScreen'],
    ['win32', { key: 'F11', ...ctrl }, 'toggleFullScreen'],
    ['darwin', { key: 'F11' }, undefined],
    ['darwin', { key: 'F', ...ctrl, ...cmd }, 'toggleFullScreen'],
    ['darwin', { key: '+', ...cmd }, 'zoomIn'],
    ['darwin', { key: '+', ...ctrl }, undefined],
    ['darwin', { key: 'a', ...cmd }, undefined],
  ])('on %s, %j means %s', (platform, pressed, action) => {
    // Rows name only what is pressed, and the rest is filled in as not pressed.
    const key = { key: '', alt: false, control: false, meta: false, shift: false };
    expect(viewKeyAction({ ...key, ...pressed }, platform)).toBe(action);
  });
});
