/** The style of one value in an input. Its height is that of the input's text and padding. */
export const CHIP_CLASS =
  'inline-flex h-6 max-w-full min-w-0 items-center gap-1 rounded-full bg-surface-press pl-2.5 text-sm';

export const CHIP_REMOVE_CLASS =
  'mr-0.5 inline-flex size-5 shrink-0 cursor-pointer items-center justify-center rounded-full text-xs text-muted transition-colors not-disabled:hover:bg-surface-press not-disabled:hover:text-ink disabled:cursor-not-allowed';
