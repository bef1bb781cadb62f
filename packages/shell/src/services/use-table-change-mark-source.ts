import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useWorkspaceServices } from './workspace-services-context';

/** Returns the source that reports which tables have changed. Null if the client does not provide one. */
export const useTableChangeMarkSource = (): TableChangeMarkSource | null =>
  useWorkspaceServices()?.tableChangeMarks ?? null;
