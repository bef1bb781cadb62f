/** Menus and lists fade in, but close at once, because they would otherwise cover what is clicked next. */
export const POPUP_MOTION_CLASS = 'transition-opacity duration-180 ease-out starting:opacity-0';

/** The panel of a dropdown list. It lies over dialogs and menus (50), and under toasts (100). */
export const POPUP_CLASS = `z-70 max-h-64 overflow-hidden rounded-md border border-line bg-surface-2 shadow-lg ${POPUP_MOTION_CLASS}`;

/** The text of a row cannot be selected, because dragging over the list picks a row. */
export const POPUP_ROW_CLASS =
  'flex cursor-pointer items-center gap-2 px-2.5 py-1.5 text-sm outline-none select-none data-highlighted:bg-primary-wash data-highlighted:text-primary-ink data-disabled:cursor-not-allowed data-disabled:opacity-50 data-[state=checked]:font-medium';

export const OPTION_ICON_CLASS = 'inline-flex shrink-0 text-muted';

/**
 * The height is 16 px of text, 2 × 1 px of padding and 2 × 1 px of border, which equals one line of text in a field.
 */
export const PILL_CLASS =
  'inline-block max-w-full truncate rounded-full border border-transparent px-2 py-px text-xs';

/** Tags shrink before the label does, and are cut off if there is no room. */
export const OPTION_TAGS_CLASS = 'flex min-w-0 shrink-2 items-center gap-1 overflow-hidden';

export const OPTION_TAG_CLASS =
  'shrink-0 rounded-sm bg-surface-hover px-1.5 text-xs/5 font-normal whitespace-nowrap text-muted in-data-highlighted:text-primary-ink';

/** Limits the width of an email address, so that the name before it can be read. */
export const OPTION_HINT_CLASS = 'ml-auto max-w-3/5 shrink-0 truncate pl-2 text-xs text-muted';
