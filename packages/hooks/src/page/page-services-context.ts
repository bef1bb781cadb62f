import type { PageServices } from '@velmora/sync/web/page-services';
import { createContext, useContext } from 'react';

/** Provided by the client around the shell, and by `openApp` in tests. */
export const PageServicesContext = createContext<PageServices | null>(null);

export function usePageServices(): PageServices {
  const page = useContext(PageServicesContext);
  if (!page) throw new Error('usePageServices() needs a PageServicesContext above it.');
  return page;
}
