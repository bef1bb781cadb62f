/** The column for the messages and the send box. It is narrow enough to read in a wide window. */
export const CHAT_COLUMN_CLASS = 'mx-auto w-full max-w-3xl px-4 sm:px-6';
