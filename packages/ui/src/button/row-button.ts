/**
 * For the buttons of a row that may disappear once their request has succeeded. Until then they can still have the
 * focus, so that a question that one of them opens can give it back.
 */
export const rowButton = (isBusy: boolean, press: () => void) => ({
  'aria-disabled': isBusy,
  onClick() {
    if (!isBusy) press();
  },
});
