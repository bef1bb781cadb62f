import { cn } from '../look/cn';

/** The inner room of every form box. The class and the lengths say the same. */
export const BOX_PADDING_CLASS = 'px-2.5 py-1.5';
export const BOX_PADDING_X_CSS = '0.625rem';
export const BOX_PADDING_Y_CSS = '0.375rem';
export const BOX_PADDING_CSS = `${BOX_PADDING_Y_CSS} ${BOX_PADDING_X_CSS}`;

/** The words of a text box. */
export const BOX_TEXT_CLASS = 'text-sm text-ink placeholder:text-muted';

/**
 * The frame of a form box for an element that holds the real control: without the inner room, which the
 * control takes so that a press on it lands there, and without the looks of focus and of being disabled,
 * which only a form element has of itself.
 */
export const BOX_CLASS_PLAIN = 'rounded-md border border-edge bg-surface-3 text-sm';

/** For the frame: the focus colour of a box, while the focus is anywhere in it. */
export const BOX_FOCUS_INSIDE_CLASS =
  'has-focus:border-primary has-focus:outline-1 has-focus:outline-primary';

const DISABLED_CLASS = 'disabled:cursor-not-allowed disabled:opacity-60';

/** The one look of a text box, a text area and the face of a select. */
export const BOX_CLASS = cn(
  BOX_CLASS_PLAIN,
  BOX_PADDING_CLASS,
  BOX_TEXT_CLASS,
  DISABLED_CLASS,
  'w-full focus:border-primary focus:outline-1 focus:outline-offset-0 focus:outline-primary',
  'aria-invalid:border-danger aria-invalid:focus:outline-danger',
);

/** A box as a cell of an input group, which draws border, corners, ground and focus once for all of them. */
export const BOX_IN_GROUP_CLASS = cn(
  BOX_PADDING_CLASS,
  BOX_TEXT_CLASS,
  DISABLED_CLASS,
  'rounded-none border-0 bg-transparent outline-none',
);
