import type { MouseEvent } from 'react';

/**
 * For the buttons of a row that may disappear once their request has succeeded. Until then they can still have the
 * focus, so that a question that one of them opens can give it back.
 */
export const rowButton = (isBusy: boolean, press: () => void) => ({
  'aria-disabled': isBusy,
  onClick({ detail: clicks }: MouseEvent) {
    // The first click of two may have taken its row away, and the second would act on the row below.
    if (!isBusy && clicks < 2) press();
  },
});
