/** Whether the text looks like a complete email address. */
export const isEmailText = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
