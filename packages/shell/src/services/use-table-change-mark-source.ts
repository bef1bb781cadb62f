import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useWorkspaceServices } from './workspace-services-context';

/** Returns null if the client does not get changes this way. */
export const useTableChangeMarkSource = (): TableChangeMarkSource | null =>
  useWorkspaceServices()?.tableChangeMarks ?? null;
