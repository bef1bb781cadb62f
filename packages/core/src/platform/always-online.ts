import type { Connectivity } from './platform-interfaces';

/** For a client that cannot tell whether it is online. */
export const ALWAYS_ONLINE: Connectivity = { isOnline: () => true, subscribe: () => () => {} };
