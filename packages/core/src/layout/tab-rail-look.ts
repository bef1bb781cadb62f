/** One tab of a left rail. */
export const TAB_TRIGGER_CLASS =
  'h-8 cursor-pointer rounded-md px-2 text-left text-sm font-medium text-muted outline-none transition-colors hover:bg-surface-hover hover:text-ink focus-visible:bg-surface-hover focus-visible:text-ink data-[state=active]:bg-primary-wash data-[state=active]:text-primary-ink';

/** The label over a run of tabs or rows, lined up with their words. */
export const GROUP_TITLE_CLASS = 'px-2 pt-2.5 pb-1 text-xs text-muted select-none';

/** The heading over a tab's panel. */
export const PANEL_TITLE_CLASS = 'text-xl font-semibold text-ink';

/** In a heading that names a view within a tab: the tab's name, which leads back to its list. */
export const PANEL_TITLE_CRUMB_CLASS =
  'inline-block text-primary-ink hover:text-primary-800 dark:hover:text-primary-200';

/** Between the tab's name and the view's name. */
export const PANEL_TITLE_SEPARATOR = ' › ';
