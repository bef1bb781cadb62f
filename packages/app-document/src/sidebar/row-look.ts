/** The style of a page's row. At the right, it leaves room for the sidebar's handle. */
export const rowClass = (isOpen: boolean) =>
  `group/row flex h-8 items-center gap-1.5 rounded-md pr-2 text-sm transition-colors ${
    isOpen ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover'
  }`;

export const ROW_TITLE_CLASS =
  'h-full min-w-0 flex-1 cursor-pointer truncate rounded-sm text-left -outline-offset-2 disabled:cursor-default disabled:text-muted';

export const ROW_ICON_CLASS = 'w-4 shrink-0 opacity-75';

export const ROW_ACTION_CLASS =
  'size-6 text-sm hover-tool group-hover/row:hover-tool-shown focus-visible:hover-tool-shown';
