/** The origin of every update that came from elsewhere. It must not be sent, or two windows send it back for ever. */
export const REMOTE = 'remote';

export const isRemote = (origin: unknown) => origin === REMOTE;
