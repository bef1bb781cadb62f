/** The class of `GridBar` and of `SelectionBar`. They replace each other, and the grid below must not move. */
export const BAR_CLASS = '@container flex h-12 shrink-0 items-center gap-2 border-b border-line px-4';
