import type { Connectivity } from '../../platform/platform-interfaces';

/** Tells whether the device is online according to the browser. The site may still be unreachable. */
export function createWebConnectivity(page: Window = window): Connectivity {
  return {
    isOnline: () => page.navigator.onLine,
    subscribe(listener) {
      const turnedOnline = () => listener(true);
      const turnedOffline = () => listener(false);
      page.addEventListener('online', turnedOnline);
      page.addEventListener('offline', turnedOffline);
      return () => {
        page.removeEventListener('online', turnedOnline);
        page.removeEventListener('offline', turnedOffline);
      };
    },
  };
}
