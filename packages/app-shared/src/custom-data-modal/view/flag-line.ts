/** Marks the title or the body of a row as required and empty. The mark takes no room, so that no text moves. */
export const FLAG_LINE_CLASS = 'shadow-[inset_2px_0_0_var(--color-danger)]';
