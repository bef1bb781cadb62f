/*
 * Turns the save state that is worked out from a theme into a short coloured line of words, with a
 * spinner or an icon where one fits.
 */
import {
  type StyleTheme,
  type ThemeSaveState,
  themeSaveState,
} from '@velmora/core/media-editor/theme/style-theme';
import { THEME_SAVE_WORDS } from '@velmora/core/media-editor/theme/theme-words';
import { Icon } from '@velmora/ui/button/icon';
import { Spinner } from '@velmora/ui/status/spinner';

const TONE_CLASS: Record<ThemeSaveState, string> = {
  syncing: 'text-primary-ink',
  synced: 'text-success-ink',
  error: 'text-danger-ink',
  unsure: 'text-danger-ink',
  unsaved: 'text-muted',
};
/**
 * `syncing` is missing because it gets the spinner, and `unsaved` shows its words alone.
 */
const ICONS: Partial<Record<ThemeSaveState, string>> = { synced: 'check', error: 'error', unsure: 'error' };

/** Shows whether the theme is being saved or could not be saved. It is empty if the theme is saved and unchanged. */
export function SaveState({ theme }: { theme: StyleTheme }) {
  const state = themeSaveState(theme);
  const icon = state && ICONS[state];
  // The outer element stays even without a state, since screen readers announce a status reliably
  // only if it was in the page before its text changed.
  return (
    <span data-test="theme-save-state" role="status" className="text-xs">
      {state && (
        <span className={`inline-flex items-center gap-1 ${TONE_CLASS[state]}`}>
          {state === 'syncing' && <Spinner size="3.5" />}
          {icon && <Icon name={icon} />}
          {THEME_SAVE_WORDS[state]}
        </span>
      )}
    </span>
  );
}
