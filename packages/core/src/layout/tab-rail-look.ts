/** One tab in the rail at the left. */
export const TAB_TRIGGER_CLASS =
  'h-8 cursor-pointer rounded-md px-2 text-left text-sm font-medium text-muted outline-none transition-colors hover:bg-surface-hover hover:text-ink focus-visible:bg-surface-hover focus-visible:text-ink data-[state=active]:bg-primary-wash data-[state=active]:text-primary-ink';

/** The label over a group of tabs or rows. */
export const GROUP_TITLE_CLASS = 'px-2 pt-2.5 pb-1 text-xs text-muted select-none';

/** The heading of a tab's panel. */
export const PANEL_TITLE_CLASS = 'text-xl font-semibold text-ink';

/** The tab's name in the heading of a view within that tab. It leads back to the tab's list. */
export const PANEL_TITLE_CRUMB_CLASS =
  'inline-block text-primary-ink hover:text-primary-800 dark:hover:text-primary-200';

/** Separates the name of the tab from that of the view. */
export const PANEL_TITLE_SEPARATOR = ' › ';
