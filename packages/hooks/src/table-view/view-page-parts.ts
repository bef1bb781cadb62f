import type { QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Clipboard, LocalMemory } from '@velmora/core/platform/platform-interfaces';
import type { Toast } from '@velmora/core/workspace/toast';
import type { UnsavedRows } from '../custom-data/unsaved-rows/unsaved-rows';
import type { TableListStore } from '../custom-table/table-list-store';

/** What a page with views needs for one visit. */
export interface ViewPageParts {
  http: HttpClient;
  queryClient: QueryClient;
  /** The store that all apps on the page share. */
  tableList: TableListStore;
  /** The page's record of the rows that are being changed. */
  unsaved: UnsavedRows;
  memory: Pick<LocalMemory, 'read' | 'write'>;
  currentUser: { id: string; name: string; avatarUrl?: string | null };
  toast?: { show(toast: Toast): unknown } | undefined;
  clipboard: Pick<Clipboard, 'writeText'>;
  isOnline?(): boolean;
}
