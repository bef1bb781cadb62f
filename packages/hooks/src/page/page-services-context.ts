import type { PageServices } from '@velmora/sync/web/create-page-services';
import { createContext } from 'react';
import { useRequiredContext } from '../shared/use-required-context';

/** Provided by the client around the shell, and by `openApp` in tests. */
export const PageServicesContext = createContext<PageServices | null>(null);

export const usePageServices = (): PageServices =>
  useRequiredContext(PageServicesContext, 'PageServicesContext');
