import type { KeptViews } from '@velmora/sync/custom-table/kept-views';
import { useWorkspaceServices } from './workspace-services-context';

/** Returns the views that are stored on this device for offline use. Null if the client does not support that. */
export const useKeptViews = (): KeptViews | null => useWorkspaceServices()?.keptViews ?? null;
