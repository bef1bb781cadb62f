import { onForgetUnsentEdits, UNSENT_EDITS_CHECK } from '@velmora/core/web/document/unsent-edits';
import type { ThemeStore } from './theme-store';

/** While a theme waits to be saved, closing the window or signing out asks first. */
export function holdUnsavedThemes(themes: ThemeStore, page: Pick<EventTarget, 'addEventListener'>): void {
  let isGivenUp = false;
  const hold = (event: Event) => {
    const { themes: listed } = themes.getState();
    if (!isGivenUp && listed.some(({ isDirty }) => isDirty)) event.preventDefault();
  };
  page.addEventListener('beforeunload', hold);
  page.addEventListener(UNSENT_EDITS_CHECK, hold);
  onForgetUnsentEdits(page, () => {
    isGivenUp = true;
    themes.getState().stopSaving();
  });
}
