/** A small button in a column title. It is visible while the pointer is over the title, and always on touch screens. */
export const HEAD_TOOL_CLASS =
  'inline-flex size-5 shrink-0 cursor-pointer items-center justify-center rounded-sm text-muted transition-colors hover-tool group-hover/head:hover-tool-shown not-disabled:hover:bg-surface-hover not-disabled:hover:text-ink focus-visible:hover-tool-shown disabled:cursor-not-allowed aria-expanded:hover-tool-shown';
