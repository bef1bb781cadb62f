/*
 * Drives the sidebar of `MainShell` through resizing, collapsing and the drawer of small screens,
 * first alone in a frame and then inside the whole shell. `press`, `move` and `release` dispatch
 * the single events of a resize, so that a test can leave out a release or set the click count
 * itself. Results are read from the laid-out boxes and from localStorage. Both the storage and the
 * window size are shared by the tests, so they are reset around each one.
 */
import { openShell } from '@velmora/test-kit/apps/open-shell';
import { sidebarApp } from '@velmora/test-kit/apps/sidebar-app';
import { withMotion } from '@velmora/test-kit/with-motion';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { MainShell, type MainShellProps } from './main-shell';

withMotion();

/**
 * Read when the module loads, before a test has changed the viewport, so that `afterEach` can
 * restore it.
 */
const wide = { width: window.innerWidth, height: window.innerHeight };
beforeEach(() => localStorage.clear());
afterEach(() => page.viewport(wide.width, wide.height));

/**
 * `props` hold for the whole test. Those given to `redraw` come later in the element and override
 * them for that render.
 */
async function openFrame(props: Partial<MainShellProps> = {}) {
  const frame = (more: Partial<MainShellProps> = {}) => (
    <div style={{ height: 400 }}>
      <MainShell
        heading={null}
        storageKey="test:sidebar"
        defaultWidth={300}
        sidebar={<a href="#a">列</a>}
        {...props}
        {...more}
      >
        內容
      </MainShell>
    </div>
  );
  const screen = await render(frame());
  const aside = screen.container.querySelector('aside')!;
  const strip = screen.getByRole('separator', { name: '調整側邊欄寬度' });
  return {
    screen,
    aside,
    width: () => aside.getBoundingClientRect().width,
    // `detail` is the browser's click count: 2 marks the second press of a double-click.
    press: async (clientX: number, detail = 1) =>
      (await strip.findElement()).dispatchEvent(
        new MouseEvent('mousedown', { clientX, detail, bubbles: true, cancelable: true }),
      ),
    strip,
    redraw: (more: Partial<MainShellProps>) => screen.rerender(frame(more)),
  };
}

const kept = () => localStorage.getItem('test:sidebarWidth');
const MOUSE = { pointerType: 'mouse', buttons: 1 };
/**
 * Dispatched on the window and not on the strip, because the pointer may be anywhere during a
 * drag. `buttons: 1` means that the primary button is held.
 */
const move = (clientX: number) =>
  window.dispatchEvent(new PointerEvent('pointermove', { ...MOUSE, clientX }));
const release = () => window.dispatchEvent(new PointerEvent('pointerup', MOUSE));

test('the width follows the pointer within its limits, is saved at each move, and a double-click resets it', async () => {
  const { width, press, strip } = await openFrame();
  expect([width(), localStorage.length]).toEqual([300, 0]);
  await press(300);
  // The width changes by the distance from the press: 300 + (340 - 300) = 340. The move to 900
  // would give 900, and is cut to the limit of 480.
  move(340);
  await expect.poll(width).toBe(340);
  expect(kept()).toBe('340');
  move(900);
  await expect.poll(width).toBe(480);
  // No release of the mouse button was reported. The next press must start from the current width.
  await press(480);
  move(440);
  await expect.poll(width).toBe(440);
  release();
  // After the release, a move no longer changes the saved width.
  move(400);
  expect(kept()).toBe('440');

  await userEvent.dblClick(strip, { position: { x: 2, y: 20 } });
  await expect.poll(width).toBe(300);
  expect(kept()).toBe('300');
  // The pointer moves a little between the two clicks.
  await press(300);
  // Followed as drags, these moves of 2 px and 1 px would leave a width of 303. The second press
  // still has to count as a double-click and restore 300.
  move(302);
  release();
  await press(302, 2);
  move(303);
  release();
  expect(kept()).toBe('300');
});

test('a drag directly after a click is not a double-click', async () => {
  localStorage.setItem('test:sidebarWidth', '400');
  const { width, press } = await openFrame();
  await press(400);
  release();
  // The browser also reports a click count of 2 when the second press begins a drag. So the count
  // alone must not reset the width, only a second press without a real movement.
  await press(400, 2);
  move(440);
  await expect.poll(width).toBe(440);
  // The pointer ends 1 px from where it was pressed, but it was 40 px away before. That makes it a
  // drag, so 401 is saved instead of the default 300.
  move(401);
  release();
  expect(kept()).toBe('401');
});

test('the collapse handle is visible without the pointer over the sidebar', async () => {
  const { screen } = await openFrame();
  // Moves the pointer off the sidebar, since hovering it could itself reveal the handle.
  await screen.getByRole('main').hover();
  const handle = await screen.getByRole('button', { name: '收合側邊欄' }).findElement();
  // While the handle fades, its opacity says nothing about the final state, so running animations
  // must finish first.
  await Promise.all(handle.getAnimations().map((motion) => motion.finished));
  expect(handle.checkVisibility({ opacityProperty: true })).toBe(true);
});

test('a drag ends when the app is left', async () => {
  const { screen, press } = await openFrame();
  await press(300);
  move(340);
  await expect.poll(() => document.querySelector('.cursor-col-resize.fixed')).not.toBeNull();
  await screen.unmount();
  // 340 was saved by the move before the unmount. A listener left on the window would now save
  // 400.
  move(400);
  expect(kept()).toBe('340');
  expect(document.querySelector('.cursor-col-resize')).toBeNull();
});

test('a width saved elsewhere is shown within the limits, but not changed', async () => {
  localStorage.setItem('test:sidebarWidth', '1000');
  const { width } = await openFrame();
  // The limit applies only to what is drawn. The stored 1000 stays, so showing the sidebar does
  // not overwrite the saved width.
  expect([width(), kept()]).toEqual([480, '1000']);
  await page.viewport(600, 600);
  await expect.poll(width).toBe(300);
});

test('the sidebar collapses to a handle, and comes back', async () => {
  const { screen, aside } = await openFrame();
  await screen.getByRole('button', { name: '收合側邊欄' }).click();
  await expect.element(aside).not.toBeVisible();
  expect(localStorage.getItem('test:sidebarCollapsed')).toBe('1');
  await screen.getByRole('button', { name: '展開側邊欄' }).click();
  // This is the element found before the collapse, so the sidebar is hidden and shown again
  // without being mounted anew.
  await expect.element(aside).toBeVisible();
  expect(localStorage.getItem('test:sidebarCollapsed')).toBe('0');
});

test('on a small screen the sidebar is a drawer above the page, even if it is collapsed, and its backdrop asks to close it', async () => {
  // This flag would hide the sidebar on a wide screen. The drawer must follow `mobileOpen` alone.
  localStorage.setItem('test:sidebarCollapsed', '1');
  await page.viewport(600, 600);
  const onCloseMobile = vi.fn();
  const { screen, aside, redraw } = await openFrame({ mobileOpen: false, onCloseMobile });
  await expect.element(aside).not.toBeVisible();
  // The closed drawer takes no room, so the page has all 600 px.
  expect(screen.container.querySelector('main')!.getBoundingClientRect().width).toBe(600);

  await redraw({ mobileOpen: true });
  // The drawer slides in, so its position is polled before anything is measured or clicked.
  await expect.poll(() => aside.getBoundingClientRect().left).toBe(0);
  expect(aside.getBoundingClientRect().width).toBe(320);
  // Returns the top element at a position in or beside the drawer.
  const at = (x: number) => document.elementFromPoint(x, 300);
  // The drawer covers 0 to 320, so 160 is its middle, and 500 is on the backdrop beside it.
  expect(aside.contains(at(160))).toBe(true);
  (at(500) as HTMLElement).click();
  // The backdrop only calls back. Whether the drawer is open is decided by the owner of
  // `mobileOpen`.
  expect(onCloseMobile).toHaveBeenCalledOnce();
});

test('in the shell, the sidebar changes to the width of the next app, and its collapsed handle is beside the Navigation Rail', async () => {
  const { screen, router, services } = await openShell({
    at: '/board',
    apps: { board: sidebarApp({ name: '看板' }), calendar: sidebarApp({ name: '行事曆', width: 320 }) },
  });
  await expect.element(screen.getByText('看板：first')).toBeVisible();
  await router.navigate('/calendar');
  await expect.element(screen.getByText('行事曆：first')).toBeVisible();
  await expect.poll(() => document.querySelector('aside')!.getBoundingClientRect().width).toBe(320);

  await screen.getByRole('button', { name: '收合側邊欄' }).click();
  const handle = await screen.getByRole('button', { name: '展開側邊欄' }).findElement();
  // Read anew at each call, because toggling the rail changes it.
  const inset = () => services.workspace.railInset.get();
  // With an inset of 0, the next check would also pass for a handle that ignores the rail.
  expect(inset()).toBeGreaterThan(0);
  expect(handle.getBoundingClientRect().left).toBe(inset());
  services.railLayout.getState().toggle();
  await expect.poll(() => handle.getBoundingClientRect().left).toBe(inset());
});

test('in the shell, the drawer comes from behind the Navigation Rail, which can still be used', async () => {
  await page.viewport(600, 600);
  // Keeps the open state itself, so that a click on the backdrop really closes the drawer, unlike
  // the mock above.
  function DrawerApp() {
    const [isOpen, setIsOpen] = useState(false);
    return (
      <MainShell
        heading={null}
        storageKey="test:sidebar"
        mobileOpen={isOpen}
        onCloseMobile={() => setIsOpen(false)}
        sidebar="側邊欄的內容"
      >
        <button onClick={() => setIsOpen(true)}>打開側邊欄</button>
      </MainShell>
    );
  }
  const { screen, services } = await openShell({ at: '/board', apps: { board: DrawerApp } });
  await screen.getByRole('button', { name: '打開側邊欄' }).click();
  const inset = services.workspace.railInset.get();
  const aside = document.querySelector('aside')!;
  // With a rail, the open drawer ends its slide at the rail's edge and not at 0.
  await expect.poll(() => aside.getBoundingClientRect().left).toBe(inset);
  const at = (x: number) => document.elementFromPoint(x, 300)!;
  expect(aside.contains(at(inset + 10))).toBe(true);
  // The middle of the rail must still be the topmost element there, covered by neither the drawer
  // nor its backdrop.
  expect(at(inset / 2).closest('nav')).not.toBeNull();
  // 590 is near the right edge of the 600 px window, beside the drawer.
  (at(590) as HTMLElement).click();
  await expect.element(aside).not.toBeVisible();
});
