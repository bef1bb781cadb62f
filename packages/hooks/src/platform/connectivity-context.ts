import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { createContext, useContext } from 'react';

/** Whether the page can reach its site, which may be gone although the device is online. */
export const ConnectivityContext = createContext<Connectivity>(ALWAYS_ONLINE);

export const useConnectivity = (): Connectivity => useContext(ConnectivityContext);
