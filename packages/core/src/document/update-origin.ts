/** The origin of every update that came from elsewhere. It must not be sent, or two windows send it back for ever. */
export const REMOTE = 'remote';

export const isRemote = (origin: unknown) => origin === REMOTE;

/**
 * The origin of what a window puts right when its changes and a colleague's have crossed. The editor draws it like a
 * colleague's change, but it is sent and saved.
 */
export const PUT_RIGHT = 'put-right';
