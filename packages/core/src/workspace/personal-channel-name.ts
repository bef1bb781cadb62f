/**
 * The private channel that only this person may join. The shell alone leaves it: a leave takes every listener
 * of the page off the channel, so everybody else only stops listening.
 */
export const personalChannelName = (userId: string): string => `App.User.User.${userId}`;
