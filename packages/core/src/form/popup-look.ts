/** Menus and lists fade in, but close at once: while fading out they would cover what is pressed next. */
export const POPUP_MOTION_CLASS = 'transition-opacity duration-180 ease-out starting:opacity-0';

/** The panel of a dropdown list: over dialogs and menus (50), under the toasts (100). */
export const POPUP_CLASS = `z-70 max-h-64 overflow-hidden rounded-md border border-line bg-surface-2 shadow-lg ${POPUP_MOTION_CLASS}`;

/** A row's words cannot be selected, since a drag across the list picks a row. */
export const POPUP_ROW_CLASS =
  'flex cursor-pointer items-center gap-2 px-2.5 py-1.5 text-sm outline-none select-none data-highlighted:bg-primary-wash data-highlighted:text-primary-ink data-disabled:cursor-not-allowed data-disabled:opacity-50 data-[state=checked]:font-medium';

export const OPTION_ICON_CLASS = 'inline-flex shrink-0 text-muted';

/** 16 px of line, twice 1 px of room and twice 1 px of border: as high as one line of a field's words. */
export const PILL_CLASS =
  'inline-block max-w-full truncate rounded-full border border-transparent px-2 py-px text-xs';

/** Gives way before the label does; tags without room are clipped. */
export const OPTION_TAGS_CLASS = 'flex min-w-0 shrink-2 items-center gap-1 overflow-hidden';

export const OPTION_TAG_CLASS =
  'shrink-0 rounded-sm bg-surface-hover px-1.5 text-xs/5 font-normal whitespace-nowrap text-muted in-data-highlighted:text-primary-ink';

/** However long an email is, the name before it can still be read. */
export const OPTION_HINT_CLASS = 'ml-auto max-w-3/5 shrink-0 truncate pl-2 text-xs text-muted';
