/** Whether the text has the form of a whole email address. */
export const isEmailText = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
