import type { ShellProgram, ThemeMode } from '../desktop-shell/desktop-shell';

const MODES: readonly unknown[] = ['light', 'dark', 'system'] satisfies ThemeMode[];

/** The menus, the boxes and the Find Bars wear the theme that the person picked in the page. */
export function followPageTheme(mode: unknown, program: Pick<ShellProgram, 'setTheme'>): void {
  if (MODES.includes(mode)) program.setTheme(mode as ThemeMode);
}
