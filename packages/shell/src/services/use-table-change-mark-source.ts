import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useWorkspaceServices } from './workspace-services-context';

/** Null on a client that hears of no changes this way. */
export const useTableChangeMarkSource = (): TableChangeMarkSource | null =>
  useWorkspaceServices()?.tableChangeMarks ?? null;
