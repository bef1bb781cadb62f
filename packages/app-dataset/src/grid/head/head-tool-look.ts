/**
 * A small button in a column title. It is visible while the pointer is over the title, and always on touch screens. While
 * it is hidden, its margins take its room back, so that the title is not cut for it.
 */
export const HEAD_TOOL_CLASS =
  'inline-flex size-5 shrink-0 cursor-pointer items-center justify-center rounded-sm text-muted transition-colors hover-tool group-hover/head:mx-0 group-hover/head:hover-tool-shown not-disabled:hover:bg-surface-hover not-disabled:hover:text-ink focus-visible:mx-0 focus-visible:hover-tool-shown disabled:cursor-not-allowed aria-expanded:mx-0 aria-expanded:hover-tool-shown [@media(hover:hover)]:-mx-2.5';
