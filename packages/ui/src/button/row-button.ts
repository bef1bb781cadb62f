import type { MouseEvent } from 'react';

/**
 * For the buttons of a row that may go with its act. While the act is under way they stay in reach, so that a question
 * that it opens can give the focus back.
 */
export const rowButton = (isBusy: boolean, press: () => void) => ({
  'aria-disabled': isBusy,
  onClick({ detail: clicks }: MouseEvent) {
    // The first click of two may have taken its row away, and the second would act on the row below.
    if (!isBusy && clicks < 2) press();
  },
});
