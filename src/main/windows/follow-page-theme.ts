import { isThemeMode } from '@velmora/core/look/theme-mode';
import type { ShellProgram } from '../desktop-shell/desktop-shell';

/** The menus, the boxes and the Find Bars wear the theme that the person picked in the page. */
export function followPageTheme(mode: unknown, program: Pick<ShellProgram, 'setTheme'>): void {
  if (isThemeMode(mode)) program.setTheme(mode);
}
