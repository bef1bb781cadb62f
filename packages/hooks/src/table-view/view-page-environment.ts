import type { QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { LocalMemory } from '@velmora/core/platform/platform-interfaces';
import type { Toast } from '@velmora/core/workspace/toast';
import type { TableListStore } from '../custom-table/table-list-store';

/** What one visit of a page of views is made over. */
export interface ViewPageEnvironment {
  http: HttpClient;
  queryClient: QueryClient;
  /** The page's own, which every app shares. */
  tableList: TableListStore;
  memory: Pick<LocalMemory, 'read' | 'write'>;
  currentUser: { id: string; name: string; avatarUrl?: string | null };
  toast?: { show(toast: Toast): unknown } | undefined;
  isOnline?(): boolean;
}
