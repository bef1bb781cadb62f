import { isThemeMode } from '@velmora/core/look/theme-mode';
import type { ShellProgram } from '../desktop-shell/desktop-shell';

/** Gives the menus, the dialogs and the Find Bars the theme that the person chose in the page. */
export function followPageTheme(mode: unknown, program: Pick<ShellProgram, 'setTheme'>): void {
  if (isThemeMode(mode)) program.setTheme(mode);
}
