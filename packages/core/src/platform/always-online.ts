import type { Connectivity } from './platform-interfaces';

/** For code that cannot tell, or need not know, whether the device is online. */
export const ALWAYS_ONLINE: Connectivity = { isOnline: () => true, subscribe: () => () => {} };
