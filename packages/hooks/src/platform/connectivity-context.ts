import { ALWAYS_ONLINE } from '@velmora/core/platform/always-online';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { createContext, useContext } from 'react';

/** Whether the site can be reached. This may fail even if the device is online. */
export const ConnectivityContext = createContext<Connectivity>(ALWAYS_ONLINE);

export const useConnectivity = (): Connectivity => useContext(ConnectivityContext);
