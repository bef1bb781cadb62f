/*
 * Tests the navigation rail in a real browser, together with its user menu and its layout store.
 * `setUp` renders it in a small frame that plays the part of the router: the path is React state,
 * and each navigation that the rail asks for is written to a list. A test can refuse navigations,
 * or change the path behind the rail's back as a step back would. Storage and the media query are
 * replaced, so each test chooses between phone and desktop and between a narrow and an expanded
 * start. Much of the rail moves with transitions, so many checks poll instead of looking once.
 */
import { listenToPageKeys } from '@velmora/core/web/keyboard/page-keys';
import type { StartUpUser } from '@velmora/core/web/start-up/start-up-data';
import { PlatformContext } from '@velmora/hooks/platform/platform-context';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime } from '@velmora/test-kit/pass-time';
import { withMotion } from '@velmora/test-kit/with-motion';
import { useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent, type Locator } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NavigationRail, type NavigationRailProps } from './navigation-rail';
import { createRailLayoutStore, RAIL_EXPANDED_KEY } from './rail-layout';

withMotion();

const USER: StartUpUser = { id: 'user-1', name: '林雨晴', isSuperAdmin: false };

/**
 * Without options, this is a desktop whose stored value is '0', a narrow rail; '1' starts it
 * expanded. The remaining options go to the rail after the defaults, so they can replace
 * `currentUser`, for example.
 */
async function setUp(options: Partial<NavigationRailProps> & { isDesktop?: boolean; kept?: string } = {}) {
  const { isDesktop = true, kept = '0', ...props } = options;
  const storage = new Map([[RAIL_EXPANDED_KEY, kept]]);
  const layout = createRailLayoutStore({
    storage: () => ({
      getItem: (key) => storage.get(key) ?? null,
      setItem: (key, value) => void storage.set(key, value),
    }),
    // Listeners are ignored, so a test stays on the kind of device it began with.
    matchMedia: () => ({ matches: isDesktop, addEventListener() {} }),
  });
  const asked: string[] = [];
  // Lives outside React, so a test can change `mayMove` at any time without a render. `moveTo`
  // does nothing until `Frame` has rendered.
  const shell = { mayMove: true, moveTo: (_path: string) => {} };

  function Frame() {
    const [path, setPath] = useState('/ai-agent/conversation/5');
    shell.moveTo = setPath;
    const navigate = async (to: string) => {
      // Recorded before the check, so refused navigations are in the list as well.
      asked.push(to);
      if (shell.mayMove) setPath(to);
      return shell.mayMove;
    };
    return (
      <PlatformContext
        value={{ sitePages: { address: (at) => `https://site.example${at}`, origin: () => '' } }}
      >
        <div className="flex h-[640px]">
          <NavigationRail
            layout={layout}
            currentPath={path}
            navigate={navigate}
            currentUser={USER}
            {...props}
          />
          <main>
            <p>內容</p>
            <input aria-label="搜尋" />
          </main>
        </div>
      </PlatformContext>
    );
  }
  await render(<Frame />);
  const rail = page.getByRole('region', { name: '工作區導覽' });
  return {
    rail,
    asked,
    shell,
    kept: () => storage.get(RAIL_EXPANDED_KEY),
    expanded: () => layout.getState().expanded,
    toggle: () => layout.getState().toggle(),
    // The spot must lie in the rail but on no link or button, because a click on a control does
    // not expand it. Check it again after changing the height of the frame or the rows.
    pressEmptySpace: () => rail.click({ position: { x: 20, y: 540 } }),
    menuButton: page.getByRole('button', { name: '使用者選單' }),
    menu: page.getByRole('dialog', { name: '使用者選單' }),
  };
}

/** Clicks without waiting, so that the next step runs before a panel has closed, even on a busy computer. */
async function pressNow(button: Locator): Promise<void> {
  // The element's own `click()` runs the handlers at once, whereas the locator's click first waits
  // until the element is ready and stable.
  ((await button.findElement()) as HTMLElement).click();
  await Promise.resolve();
}

/**
 * Gives a closing panel time to finish. Tests that expect nothing to happen need this, because a
 * poll for an unchanged value would succeed immediately.
 */
async function panelLeaves(): Promise<void> {
  await nextFrames();
  await passTime(250);
  await nextFrames();
}

test('a search in the page only finds the labels of the rows while they are visible', async () => {
  const { toggle } = await setUp();
  // TypeScript's DOM types do not include `window.find`, hence the cast.
  const { find } = window as unknown as { find(this: void, words: string): boolean };
  const finds = () => {
    // The browser searches onward from the selection, and a hit becomes the selection. Without
    // clearing it, a second attempt could miss the only match.
    getSelection()!.removeAllRanges();
    return find('資料集');
  };
  await expect.poll(finds).toBe(false);
  toggle();
  await expect.poll(finds).toBe(true);
});

test('a click on the narrow rail expands it, and a click on one of its rows only opens that row', async () => {
  const { rail, asked, expanded, kept, pressEmptySpace, menuButton } = await setUp();
  await expect.element(page.getByRole('link', { name: 'AI Agent' })).toHaveAttribute('aria-current', 'page');
  await page.getByRole('link', { name: '看板' }).click();
  await expect.element(page.getByRole('link', { name: '看板' })).toHaveAttribute('aria-current', 'page');
  expect(asked).toEqual(['/board']);
  // Opens and closes the menu. Its button is a control, so neither click may expand the rail.
  await menuButton.click();
  await menuButton.click();
  expect(expanded()).toBe(false);

  await pressEmptySpace();
  expect([expanded(), kept()]).toEqual([true, '1']);
  // A press on empty space only ever expands. If it simply toggled, this second one would collapse
  // the rail.
  await pressEmptySpace();
  expect(expanded()).toBe(true);
  await page.getByRole('button', { name: '收合導覽列' }).click();
  expect([expanded(), kept()]).toEqual([false, '0']);
  // The collapse button disappears with the expanded rail, so the focus moves to the rail itself.
  // That is also why the space key works next: the rail only reacts to keys pressed on itself, not
  // on a row.
  await expect.element(rail).toHaveFocus();
  await userEvent.keyboard(' ');
  expect(expanded()).toBe(true);
});

test('a click with a modifier key, such as one for a new tab, is left to the browser', async () => {
  const { asked } = await setUp();
  const link = await page.getByRole('link', { name: '看板' }).findElement();
  // React's handlers sit on the root container, below the document, so this listener runs after
  // the rail has decided. It notes whether the rail prevented the default, then prevents it itself
  // so that the test page does not follow the link.
  const isLeftAlone = (init: MouseEventInit) => {
    let untouched = false;
    const handle = (event: Event) => {
      untouched = !event.defaultPrevented;
      event.preventDefault();
    };
    document.addEventListener('click', handle, { once: true });
    link.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...init }));
    return untouched;
  };
  expect([isLeftAlone({ ctrlKey: true }), isLeftAlone({ button: 1 }), isLeftAlone({})]).toEqual([
    true,
    true,
    false,
  ]);
  // Of the three clicks, only the plain one reached `navigate`.
  expect(asked).toEqual(['/board']);
});

test('a rail that is toggled in the title bar has no button of its own, and says where the button is', async () => {
  const { rail } = await setUp({ kept: '1', railToggle: 'title-bar' });
  await expect.element(rail).toHaveAccessibleDescription('按標題列的第一個按鈕收合導覽列。');
  await expect.element(page.getByRole('button', { name: '收合導覽列' })).not.toBeInTheDocument();
});

test('on a phone, each Escape closes only the topmost layer: a submenu, the menu, the rail', async () => {
  const { rail, expanded, toggle, menuButton, menu } = await setUp({ isDesktop: false });
  // The rail is not open yet, so this Escape has no layer to close.
  await userEvent.keyboard('{Escape}');
  toggle();
  await menuButton.click();
  await expect.element(menu).toHaveFocus();
  await page.getByRole('button', { name: '帳號' }).click();
  await expect.element(page.getByRole('menuitem', { name: '偏好' })).toBeVisible();

  // Three layers are open now. The first Escape takes the submenu, the second the menu, which
  // hands the focus back to its button, and the third the rail. Each step checks that the layer
  // below is still there.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  await expect.element(menu).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(menu).not.toBeInTheDocument();
  await expect.element(menuButton).toHaveFocus();
  expect(expanded()).toBe(true);
  await userEvent.keyboard('{Escape}');
  expect(expanded()).toBe(false);
  await expect.element(rail).toHaveFocus();
});

test('on a phone, the rail closes after a navigation and a click next to it, and stays if the navigation is refused', async () => {
  const { shell, expanded, toggle, kept } = await setUp({ isDesktop: false });
  toggle();
  // A refusal returns false and leaves the path as it was, so neither the click handler nor the
  // effect that watches the path closes the rail.
  shell.mayMove = false;
  await page.getByRole('link', { name: '看板' }).click();
  expect(expanded()).toBe(true);
  shell.mayMove = true;
  await page.getByRole('link', { name: '看板' }).click();
  await expect.poll(expanded).toBe(false);

  toggle();
  // Changes the path without a click in the rail, so here only the effect on `currentPath` can
  // close it.
  shell.moveTo('/calendar');
  await expect.poll(expanded).toBe(false);
  toggle();
  const backdrop = () => document.querySelector<HTMLElement>('[data-test=rail-backdrop]');
  // The backdrop begins where the expanded rail ends, so its left edge reaches 176 only if it
  // leaves the rail uncovered.
  await expect.poll(() => backdrop()?.getBoundingClientRect().left).toBe(176);
  backdrop()!.click();
  expect(expanded()).toBe(false);
  // Opening and closing on a phone is not stored: the value is still the '0' from the start.
  expect(kept()).toBe('0');
});

test('a settings page opens when the menu has closed, but not after another press or navigation', async () => {
  const { asked, shell, menuButton, menu } = await setUp({ kept: '1' });
  // Ends with `pressNow`, so it returns while the menu is still closing and the settings page has
  // not been asked for. The steps after it fall into that gap.
  const pickPreferences = async () => {
    await menuButton.click();
    await page.getByRole('button', { name: '帳號' }).click();
    const preferences = page.getByRole('menuitem', { name: '偏好' });
    await expect.element(preferences).toBeVisible();
    await pressNow(preferences);
  };
  await pickPreferences();
  await expect.poll(() => asked).toEqual(['/settings/preferences']);
  await expect.element(menu).not.toBeInTheDocument();

  await pickPreferences();
  // A navigation in the gap wins over the picked page. The one entry left in `asked` is from the
  // first round.
  shell.moveTo('/calendar');
  await panelLeaves();
  expect(asked).toHaveLength(1);

  await pickPreferences();
  // Sends only the press, without a click, so the link cannot add a navigation of its own to
  // `asked`.
  (await page.getByRole('link').first().findElement()).dispatchEvent(
    new PointerEvent('pointerdown', { bubbles: true }),
  );
  await panelLeaves();
  expect(asked).toHaveLength(1);

  await menuButton.click();
  await pressNow(page.getByRole('button', { name: '設定' }));
  // Pressing the menu button during the closing brings the menu back and drops the settings page.
  await pressNow(menuButton);
  await panelLeaves();
  await expect.element(menu).toBeVisible();
  expect(asked).toHaveLength(1);
});

test('a key that is pressed while the menu is open does not reach the page behind it', async () => {
  const { menuButton, menu } = await setUp();
  let deleted = 0;
  const stop = listenToPageKeys('keydown', ({ key }) => {
    if (key === 'Delete') deleted += 1;
  });
  // Removes the listener even if an expectation fails, so later tests do not meet it.
  onTestFinished(stop);
  await menuButton.click();
  await expect.element(menu).toHaveFocus();
  await userEvent.keyboard('{Delete}');
  expect(deleted).toBe(0);
  await userEvent.keyboard('{Escape}');
  // The menu has to be closed, with the focus back on its button, before the second Delete. That
  // key then raises the count to 1, which shows that the listener worked all along and the earlier
  // 0 was no accident.
  await expect.element(menuButton).toHaveFocus();
  await userEvent.keyboard('{Delete}');
  expect(deleted).toBe(1);
});

test('a click next to the menu closes it, and the focus only stays in a text box that was clicked', async () => {
  const { menuButton, menu } = await setUp({ kept: '1' });
  await menuButton.click();
  // Plain text cannot take the focus, so it goes back to the menu button. The text box further
  // down keeps it.
  await page.getByText('內容', { exact: true }).click();
  await expect.element(menu).not.toBeInTheDocument();
  await expect.element(menuButton).toHaveFocus();

  await menuButton.click();
  await page.getByRole('textbox', { name: '搜尋' }).click();
  await expect.element(menu).not.toBeInTheDocument();
  await expect.element(page.getByRole('textbox', { name: '搜尋' })).toHaveFocus();
});

test('the menu lists the pages that this person may use', async () => {
  // Sets all the conditions at once: the level label, the link that ends the impersonation, and
  // the admin page, which is expected as the last of six entries.
  const currentUser = { ...USER, isSuperAdmin: true, isImpersonating: true, levelLabel: '專業版' };
  const { menuButton, menu } = await setUp({ kept: '1', currentUser });
  await menuButton.click();
  await expect.element(menu.getByText('專業版')).toBeVisible();
  await expect
    .element(menu.getByRole('link', { name: '結束模擬' }))
    .toHaveAttribute('href', 'https://site.example/filament-impersonate/leave');
  await page.getByRole('button', { name: '更多內容' }).click();
  const links = page.getByRole('menuitem');
  await expect.poll(() => links.elements().map((link) => link.textContent)).toHaveLength(6);
  await expect.element(links.last()).toHaveAttribute('href', 'https://site.example/admin');
});

test('in the expanded rail too, the name of the user menu’s button contains the name of the person', async () => {
  const { menuButton } = await setUp({ kept: '1' });
  // The name shown on the button is part of its accessible name, so people who use voice control
  // can say what they see.
  await expect.element(menuButton).toHaveAccessibleName('林雨晴，使用者選單');
});

test('the user menu keeps a distance from the window’s edge, and its submenu lies in the rail, next to its row', async () => {
  const { rail, menu, menuButton, expanded } = await setUp();
  await menuButton.click();
  await menu.getByRole('button', { expanded: false }).first().click();
  const top = (element: Element) => Math.round(element.getBoundingClientRect().top);
  const openRow = await menu.getByRole('button', { expanded: true }).findElement();
  expect((await rail.findElement()).contains(await page.getByRole('menu').findElement())).toBe(true);
  // Polls until the submenu has settled: its first entry must be level with the row that opened
  // it, to the rounded pixel.
  await expect.poll(() => top(page.getByRole('menuitem').first().element()) - top(openRow)).toBe(0);
  expect((await menu.findElement()).getBoundingClientRect().left).toBeGreaterThan(4);
  // The submenu lies inside the rail, so this click bubbles up to it. Clicks within a menu must
  // not expand it.
  await page.getByRole('menuitem').first().click();
  expect(expanded()).toBe(false);
});

test('in a low window, the row of the open app is not covered by the fade', async () => {
  const { rail, shell } = await setUp();
  const list = await page.getByRole('navigation').findElement();
  const last = list.querySelector<HTMLAnchorElement>('a:last-of-type')!;
  // The link's own path makes the last row the current one, which is the row most likely to lie
  // under the fade.
  shell.moveTo(last.pathname);
  // The rail is positioned absolutely and fills its parent, so a lower parent makes a low window
  // without resizing the browser.
  (await rail.findElement()).parentElement!.style.height = '400px';
  const clearance = () => list.getBoundingClientRect().bottom - last.getBoundingClientRect().bottom;
  // The fade is 1rem high, 16 pixels at the usual font size, and so is the list's scroll padding.
  // The limit of 15 leaves a pixel for rounding.
  await expect.poll(clearance).toBeGreaterThanOrEqual(15);
});
