import { cn } from '../look/cn';

/** The padding of text boxes and selects, as a class and as CSS lengths. */
export const BOX_PADDING_CLASS = 'px-2.5 py-1.5';
export const BOX_PADDING_X_CSS = '0.625rem';
export const BOX_PADDING_Y_CSS = '0.375rem';
export const BOX_PADDING_CSS = `${BOX_PADDING_Y_CSS} ${BOX_PADDING_X_CSS}`;

/** The text of a text box. */
export const BOX_TEXT_CLASS = 'text-sm text-ink placeholder:text-muted';

/**
 * The frame for an element that contains the real control. It has no padding, so that the control fills it and receives
 * every click, and no styles for focus and the disabled state, which only form elements have.
 */
export const BOX_CLASS_PLAIN = 'rounded-md border border-edge bg-surface-3 text-sm';

/** The frame has the focus colour while any element inside it has the focus. */
export const BOX_FOCUS_INSIDE_CLASS =
  'has-focus:border-primary has-focus:outline-1 has-focus:outline-primary';

const DISABLED_CLASS = 'disabled:cursor-not-allowed disabled:opacity-60';

/** The style of text boxes, text areas and closed selects. */
export const BOX_CLASS = cn(
  BOX_CLASS_PLAIN,
  BOX_PADDING_CLASS,
  BOX_TEXT_CLASS,
  DISABLED_CLASS,
  'w-full focus:border-primary focus:outline-1 focus:outline-offset-0 focus:outline-primary',
  'aria-invalid:border-danger aria-invalid:focus:outline-danger',
);

/** A text box inside an input group. The group draws one border, background and focus frame for all its parts. */
export const BOX_IN_GROUP_CLASS = cn(
  BOX_PADDING_CLASS,
  BOX_TEXT_CLASS,
  DISABLED_CLASS,
  'rounded-none border-0 bg-transparent outline-none',
);
