/** The style of a tinted area with notes about a file. */
export const NOTE_BOX_CLASS = 'flex flex-col gap-1.5 rounded-md bg-surface px-3 py-2.5 text-sm';
