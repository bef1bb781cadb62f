/*
 * Checks over a fake desktop bridge that the system gets the page's theme mode once at the start
 * and again only when the mode differs.
 */
import type { ThemeState } from '@velmora/core/web/theme/theme-store';
import { expect, test } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { followThePageTheme } from './follow-the-page-theme';

test('the system theme is set at once and at each new mode, but not at other changes of the look', () => {
  const { desktop, calls } = createFakeDesktopBridge();
  const themes = createStore<Pick<ThemeState, 'mode' | 'isDark'>>(() => ({ mode: 'dark', isDark: true }));
  followThePageTheme(themes, desktop.systemTheme);
  themes.setState({ isDark: false });
  themes.setState({ mode: 'system' });
  themes.setState({ isDark: true });
  // `isDark` changes twice without a call, so only the starting mode and the switch to `system`
  // appear.
  expect(calls('systemTheme', 'follow')).toEqual([['dark'], ['system']]);
});
