/** A small button in a title. It shows while the pointer is over the title, or always where no pointer hovers. */
export const HEAD_TOOL_CLASS =
  'inline-flex size-5 shrink-0 cursor-pointer items-center justify-center rounded-sm text-muted transition-colors hover-tool group-hover/head:hover-tool-shown not-disabled:hover:bg-surface-hover not-disabled:hover:text-ink focus-visible:hover-tool-shown disabled:cursor-not-allowed aria-expanded:hover-tool-shown';
