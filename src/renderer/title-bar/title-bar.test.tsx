/*
 * Tests the title bar in a real browser, with a fake desktop bridge in place of the main process.
 * `openBar` renders the bar with the parts for one platform; the tests then send events with
 * `tell`, read what the bar asked for with `calls`, and count what is still subscribed with
 * `listeners`. The rail's store starts without a layout, so a test that needs a shell has to call
 * `show` first. The last test goes through `drawTitleBar` instead, which needs an element with the
 * id `title-bar` in the document.
 */
import { createRailLayoutStore } from '@velmora/shell/rail/rail-layout';
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { ClientPlatform } from '../../shared/client-platform';
import type { ReadyUpdate } from '../../shared/ready-update';
import { drawTitleBar } from './draw-title-bar';
import { createPageHistory } from './page-history';
import { pageMenuActions } from './page-menu-actions';
import { createShellRail } from './shell-rail';
import { TitleBar } from './title-bar';
import { titleBarPartsFor } from './title-bar-parts';

/**
 * `way` selects the tooltip's text, which the update test expects as the button's description.
 */
const UPDATE: ReadyUpdate = { version: '2.0.0', way: 'install-at-close' };

/**
 * Storage and the media query are faked, so the result does not depend on the browser's width or
 * on earlier tests. The rail starts expanded on a desktop screen and collapsed otherwise.
 */
const railLayout = (isDesktop = true) =>
  createRailLayoutStore({
    storage: () => ({ getItem: () => '1', setItem() {} }),
    matchMedia: () => ({ matches: isDesktop, addEventListener() {} }),
  });

/**
 * `answers` replaces what single bridge members return, and `content` is drawn after the bar as
 * the page would be.
 */
async function openBar(
  platform: ClientPlatform,
  answers?: Parameters<typeof createFakeDesktopBridge>[1],
  content?: React.ReactNode,
) {
  const bridge = createFakeDesktopBridge(platform, answers);
  const { windowControls, titleBarMenus, updates, programWindows } = bridge.desktop;
  const shellRail = createShellRail();
  const screen = await render(
    <>
      <TitleBar
        history={createPageHistory(window)}
        shellRail={shellRail}
        updates={updates}
        {...titleBarPartsFor(platform, {
          controls: windowControls,
          menus: titleBarMenus,
          // Reads the store at the time of the call, so a shell that is shown after the first
          // render counts.
          pageActions: () =>
            pageMenuActions({ shellDrawn: shellRail.getState().layout !== null, online: true }),
          onNewWindow: () => void programWindows.openAnother(),
        })}
      />
      {content}
    </>,
  );
  // Names are in document order, so comparing them also checks the order of the buttons. A button
  // without an `aria-label` counts by its visible text.
  const names = () =>
    [...screen.container.querySelectorAll('button')].map((each) => each.ariaLabel ?? each.innerText);
  return { ...bridge, shellRail, screen, names };
}

// The pointer stays where the last test left it, and could open a tooltip or a hover style in the
// next one.
beforeEach(() => userEvent.unhover(document.body));

describe('the buttons of each system', () => {
  const WORDS = ['檔案', '編輯', '檢視', '說明'];
  const WINDOW = ['最小化', '最大化', '關閉'];
  // macOS has neither menu buttons nor window buttons in the bar, so only the update button is
  // left besides the shared ones.
  test.each([
    ['windows', [...WORDS, '更新', ...WINDOW]],
    ['linux', [...WORDS, '更新', ...WINDOW]],
    ['macos', ['更新']],
  ] as const)('%s', async (platform, own) => {
    const { names, shellRail, tell } = await openBar(platform);
    tell('updates', 'onReady', UPDATE);
    await expect.poll(names).toEqual(['上一頁', '下一頁', ...own]);
    shellRail.getState().show(railLayout());
    await expect.poll(names).toEqual(['收合導覽列', '上一頁', '下一頁', ...own]);
    // Hiding the shell must remove the rail button and nothing else.
    shellRail.getState().hide();
    await expect.poll(names).toEqual(['上一頁', '下一頁', ...own]);
  });
});

test('the rail button toggles the rail and tells what it will do', async () => {
  const { shellRail, screen } = await openBar('macos');
  // Not a desktop screen, so the rail starts collapsed and the first click expands it.
  const layout = railLayout(false);
  shellRail.getState().show(layout);
  const button = screen.getByRole('button', { name: /導覽列/ });
  await expect.element(button).toHaveAccessibleName('展開導覽列');
  await expect.element(button).toHaveAttribute('aria-expanded', 'false');
  await button.click();
  expect(layout.getState()).toMatchObject({ phoneExpanded: true, desktopExpanded: true });
  await expect.element(button).toHaveAccessibleName('收合導覽列');
  await expect.element(button).toHaveAttribute('aria-expanded', 'true');
});

test('the buttons for going back and forward follow the addresses that the window has shown', async () => {
  const { screen } = await openBar('macos');
  const back = screen.getByRole('button', { name: '上一頁' });
  const forward = screen.getByRole('button', { name: '下一頁' });
  // `pushState` adds an entry without loading a page, so the test itself keeps running. The new
  // entry is the last one, which leaves nothing to go forward to.
  window.history.pushState(null, '', '/board');
  await expect.element(back).toBeEnabled();
  await expect.element(forward).toBeDisabled();
  await back.click();
  // The page that opens may have a text box, which takes the focus only if nothing else has it.
  expect(document.activeElement).toBe(document.body);
  await expect.element(forward).toBeEnabled();
  await forward.click();
  await expect.poll(() => window.location.pathname).toBe('/board');
  await expect.element(forward).toBeDisabled();
  await back.click();
  await expect.element(forward).toBeEnabled();
  // A new address pushed after going back discards the entries ahead, so going forward is disabled
  // again.
  window.history.pushState(null, '', '/calendar');
  await expect.element(forward).toBeDisabled();
});

test('two clicks before the page has changed count as one', async () => {
  const { screen } = await openBar('macos');
  const back = screen.getByRole('button', { name: '上一頁' });
  // Leaves `/dataset` as the current entry, with `/calendar` and then `/board` behind it.
  for (const path of ['/board', '/calendar', '/dataset']) window.history.pushState(null, '', path);
  await expect.element(back).toBeEnabled();
  const steps: string[] = [];
  const handle = () => steps.push(window.location.pathname);
  window.addEventListener('popstate', handle);
  onTestFinished(() => window.removeEventListener('popstate', handle));

  // The element is clicked directly, because a click through the locator is awaited and the first
  // navigation could finish before the second click.
  const button = (await back.findElement()) as HTMLElement;
  button.click();
  button.click();
  // If both clicks had counted, the window would have gone on to `/board`.
  await expect.poll(() => steps).toEqual(['/calendar']);
  // The first step is finished by now, so this click counts as a new one.
  button.click();
  await expect.poll(() => steps).toEqual(['/calendar', '/board']);
});

test('going back and forward is not offered if the browser does not support it', () => {
  const history = createPageHistory({});
  expect({ canGoBack: history.canGoBack(), canGoForward: history.canGoForward() }).toEqual({
    canGoBack: false,
    canGoForward: false,
  });
  // Even without browser support, `onChange` must return a function that can be called.
  history.onChange(() => {})();
});

describe('the window buttons', () => {
  test('the middle one shows whether the window is maximized, even if the system has changed it', async () => {
    // The first read says that the window is maximized, so the button starts as 還原 until the event
    // below reports otherwise.
    const { screen, tell, calls, listeners } = await openBar('windows', {
      windowControls: { isMaximized: async () => true },
    });
    await expect.element(screen.getByRole('button', { name: '還原' })).toBeVisible();
    tell('windowControls', 'onMaximizedChange', false);
    await screen.getByRole('button', { name: '最大化' }).click();
    await screen.getByRole('button', { name: '最小化' }).click();
    await screen.getByRole('button', { name: '關閉' }).click();
    for (const member of ['toggleMaximize', 'minimize', 'close'] as const) {
      expect(calls('windowControls', member), member).toHaveLength(1);
    }
    // Unmounting must also end the subscription to the window's state.
    await screen.unmount();
    expect(listeners('windowControls', 'onMaximizedChange')).toBe(0);
  });

  test('stay complete in a window that is too narrow for the bar, and usable while a modal dialog is open', async () => {
    await page.viewport(260, 600);
    onTestFinished(() => page.viewport(1280, 800));
    // Imitates a modal dialog that turns off pointer events for the whole body. The bar's
    // `pointer-events-auto` has to turn them on again for itself.
    document.body.style.pointerEvents = 'none';
    onTestFinished(() => void document.body.style.removeProperty('pointer-events'));
    const { screen, shellRail, calls } = await openBar('windows');
    shellRail.getState().show(railLayout());
    const close = screen.getByRole('button', { name: '關閉' });
    await close.click();
    expect(calls('windowControls', 'close')).toHaveLength(1);
    // The right edge is exactly at the viewport's 260 pixels, so the close button has not been
    // pushed out by the menus.
    expect((await close.findElement()).getBoundingClientRect().right).toBe(260);
  });
});

test('an update that is reported during the first read shows 更新, although the read finds none', async () => {
  // Resolved by hand, so that the event is certain to arrive while the first read is still
  // pending.
  const read = Promise.withResolvers<null>();
  const { screen, tell, calls } = await openBar('windows', { updates: { readyUpdate: () => read.promise } });
  tell('updates', 'onReady', UPDATE);
  // The read's null arrives after the event and must not replace the update. Only a null that
  // comes through `onReady`, as at the end of this test, removes the button.
  read.resolve(null);
  const button = screen.getByRole('button', { name: '更新' });
  await expect.element(button).toHaveAccessibleName('更新');
  await expect.element(button).toHaveAccessibleDescription('重新啟動並安裝新版本');
  await button.click();
  expect(calls('updates', 'restartNow')).toHaveLength(1);
  tell('updates', 'onReady', null);
  await expect.element(button).not.toBeInTheDocument();
});

describe('the menu buttons', () => {
  test('a click sends the position of every menu button, and what the page offers', async () => {
    const { screen, shellRail, calls, tell } = await openBar('windows');
    // The rail button moves the menu buttons to the side. The test waits until it is visible, so
    // that the positions sent by the click are compared with the final layout.
    shellRail.getState().show(railLayout());
    await expect.element(screen.getByRole('button', { name: /導覽列/ })).toBeVisible();
    await screen.getByRole('button', { name: '檢視' }).click();

    // The default `[]` makes a missing call fail at the next expectation instead of while
    // destructuring.
    const [[kind, bar] = []] = calls('titleBarMenus', 'open');
    expect(kind).toBe('view');
    expect(bar?.actions).toContain('newWindow');
    expect(Object.keys(bar!.buttons)).toEqual(['file', 'edit', 'view', 'help']);
    for (const [name, box] of Object.entries(bar!.buttons)) {
      // The centre of each box must hit the menu button of the same name, which proves that the
      // boxes are in viewport coordinates and not mixed up.
      const under = document.elementFromPoint(box.x + box.width / 2, box.y + box.height / 2);
      expect(under?.getAttribute('data-test')).toBe(`title-bar-menu-${name}`);
    }

    // Finds the menu button that is marked as expanded. The mark follows what the main process
    // reports as shown, so it moves from 檢視 to 編輯 without another click.
    const pressed = () =>
      screen.container.querySelector('[aria-haspopup=menu][aria-expanded=true]')?.textContent;
    tell('titleBarMenus', 'onMenuShown', 'view');
    await expect.poll(pressed).toBe('檢視');
    tell('titleBarMenus', 'onMenuShown', 'edit');
    await expect.poll(pressed).toBe('編輯');
    tell('titleBarMenus', 'onMenuShown', null);
    await expect.poll(pressed).toBeUndefined();
  });

  test('a click leaves the caret in the field for which the Edit Menu is meant', async () => {
    const { screen, calls } = await openBar('windows', {}, <textarea defaultValue="一二三" />);
    const field = screen.getByRole('textbox');
    // Puts the focus in the field first. The menu button must not take it, or the Edit Menu's
    // commands would no longer apply to the field.
    await field.click();
    await screen.getByRole('button', { name: '編輯' }).click();
    expect(calls('titleBarMenus', 'open')).toHaveLength(1);
    await expect.element(field).toHaveFocus();
  });

  test('Ctrl+Shift+N opens one window while there is a shell, and otherwise belongs to the page', async () => {
    const { shellRail, calls, screen } = await openBar('linux');
    const seen: boolean[] = [];
    // Listens in the bubble phase, after the bar's capturing listener, so `defaultPrevented` tells
    // whether the bar has claimed the key.
    const see = (event: KeyboardEvent) => event.key === 'N' && seen.push(event.defaultPrevented);
    window.addEventListener('keydown', see);
    onTestFinished(() => window.removeEventListener('keydown', see));
    const press = (repeat = false) =>
      document.body.dispatchEvent(
        new KeyboardEvent('keydown', {
          key: 'N',
          repeat,
          ctrlKey: true,
          shiftKey: true,
          bubbles: true,
          cancelable: true,
        }),
      );
    press();
    shellRail.getState().show(railLayout());
    press();
    // The keys are held down.
    press(true);
    // Must remove the key listener, so that the next press belongs to the page again although the
    // store still has a layout.
    await screen.unmount();
    press();
    expect(calls('programWindows', 'openAnother')).toHaveLength(1);
    // In order: no shell, the first press with a shell, the repeat, and after unmounting. The
    // repeat is claimed too but opens no second window.
    expect(seen).toEqual([false, true, true, false]);
  });
});

test('on macOS, the bar leaves space for the system’s buttons at every zoom', async () => {
  const { desktop, tell, calls } = createFakeDesktopBridge('macos');
  const shellRail = createShellRail();
  // There is no element for the bar yet, so this call must not report anything to the main
  // process.
  drawTitleBar(desktop, shellRail);
  expect(calls('titleBarMenus', 'reportPageActions')).toEqual([]);

  const element = document.createElement('div');
  element.id = 'title-bar';
  document.body.append(element);
  onTestFinished(() => {
    element.remove();
    document.documentElement.removeAttribute('style');
  });
  drawTitleBar(desktop, shellRail);
  const room = () =>
    element.querySelector('[data-test=title-bar-system-buttons-room]')?.getBoundingClientRect().width;
  // No view event has arrived yet, so the width comes from the fallback in the style.
  await expect.poll(room).toBe(78);
  tell('windowView', 'onChange', { zoom: 2, fullScreen: false });
  // At zoom 2 a CSS pixel covers two screen pixels, so 78 / 2 = 39 keeps the same space on the
  // screen.
  expect(room()).toBe(39);
  tell('windowView', 'onChange', { zoom: 2, fullScreen: true });
  expect(room()).toBe(0);
  tell('windowView', 'onChange', { zoom: 1, fullScreen: false });
  expect(room()).toBe(78);

  shellRail.getState().show(railLayout());
  // An empty list when the bar is drawn, then seven items once there is a shell: a new window,
  // five kinds of new item and signing out.
  expect(calls('titleBarMenus', 'reportPageActions').map(([offered]) => offered.length)).toEqual([0, 7]);
});
