/** In UTF-16 code units, as the site and the text box count. */
export const REPORT_NOTE_LIMIT = 500;

export const noteCount = (note: string): string => `${note.length} / ${REPORT_NOTE_LIMIT}`;
