/** The origin of every update that came from elsewhere. Such an update is never sent, or two windows would echo. */
export const REMOTE = 'remote';

export const isRemote = (origin: unknown) => origin === REMOTE;
