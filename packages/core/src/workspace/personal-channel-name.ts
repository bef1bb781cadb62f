/**
 * The private channel of this person. Only the shell may leave it, because that removes all listeners of the page.
 * Other code must only remove its own listeners.
 */
export const personalChannelName = (userId: string): string => `App.User.User.${userId}`;
