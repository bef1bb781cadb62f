import type { Connectivity } from './platform-interfaces';

/** For clients that cannot detect whether they are online. */
export const ALWAYS_ONLINE: Connectivity = { isOnline: () => true, subscribe: () => () => {} };
