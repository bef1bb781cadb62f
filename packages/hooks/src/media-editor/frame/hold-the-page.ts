import { onForgetUnsentEdits, UNSENT_EDITS_CHECK } from '@velmora/core/web/document/unsent-edits';

/** While `losesWork` returns true, closing the window or signing out asks first. */
export function holdThePageWhile(
  losesWork: () => boolean,
  page: Pick<EventTarget, 'addEventListener'>,
): void {
  let isGivenUp = false;
  const hold = (event: Event) => {
    if (!isGivenUp && losesWork()) event.preventDefault();
  };
  page.addEventListener('beforeunload', hold);
  page.addEventListener(UNSENT_EDITS_CHECK, hold);
  onForgetUnsentEdits(page, () => void (isGivenUp = true));
}
