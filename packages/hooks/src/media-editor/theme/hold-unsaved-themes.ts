import { onForgetUnsentEdits } from '@velmora/core/web/document/unsent-edits';
import { holdThePageWhile } from '../frame/hold-the-page';
import type { ThemeStore } from './theme-store';

/** While a theme waits to be saved, closing the window or signing out asks first. */
export function holdUnsavedThemes(themes: ThemeStore, page: Pick<EventTarget, 'addEventListener'>): void {
  holdThePageWhile(() => themes.getState().themes.some(({ isDirty }) => isDirty), page);
  onForgetUnsentEdits(page, () => themes.getState().stopSaving());
}
