/** The column in which the messages and the send box stand, narrow enough to read in a wide window. */
export const CHAT_COLUMN_CLASS = 'mx-auto w-full max-w-3xl px-4 sm:px-6';
