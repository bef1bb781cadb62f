import type { KeptViews } from '@velmora/sync/custom-table/kept-views';
import { useWorkspaceServices } from './workspace-services-context';

/** The views that this device keeps for reading offline. Null on a client that keeps none. */
export const useKeptViews = (): KeptViews | null => useWorkspaceServices()?.keptViews ?? null;
