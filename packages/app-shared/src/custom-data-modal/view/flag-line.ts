/** Marks the title or the body of a row as required and empty. It takes no room, so no words move. */
export const FLAG_LINE_CLASS = 'shadow-[inset_2px_0_0_var(--color-danger)]';
