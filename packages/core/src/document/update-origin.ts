/**
 * The origin of updates that were received. They must not be sent, because two windows would otherwise send them back
 * and forth for ever.
 */
export const REMOTE = 'remote';

export const isRemote = (origin: unknown) => origin === REMOTE;

/**
 * The origin of automatic corrections after simultaneous edits of two people. The editor shows them like the change of
 * a colleague, but they are sent and saved.
 */
export const CORRECTION = 'correction';
