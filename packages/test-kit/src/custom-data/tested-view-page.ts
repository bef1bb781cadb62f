import { QueryObserver } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { createUnsavedRows } from '@velmora/hooks/custom-data/unsaved-rows/unsaved-rows';
import { createTableListStore } from '@velmora/hooks/custom-table/table-list-store';
import { createWorkspaceQueryClient } from '@velmora/hooks/platform/workspace-query-client';
import { viewListQuery } from '@velmora/hooks/table-view/view-list';
import type { BoardParts } from '@velmora/hooks/board/board-stores';
import type { Toast } from '@velmora/core/workspace/toast';
import { onTestFinished } from 'vitest';
import { createHandTimers } from '../hand-timers';

/**
 * For a test in Node: the parts for the stores of a page of views. It records what they store and their warnings.
 */
export function testedViewPage(http: HttpClient, kind: TableViewKind) {
  const queryClient = createWorkspaceQueryClient();
  // The query cache removes the list of views if nobody uses it. In the program, the sidebar does.
  onTestFinished(new QueryObserver(queryClient, viewListQuery(http, kind)).subscribe(() => {}));
  const timers = createHandTimers();
  const kept = new Map<string, string>();
  const warnings: string[] = [];
  const toasts: Toast[] = [];
  const copied: string[] = [];
  const connection = { isOnline: true };
  const parts = {
    http,
    queryClient,
    tableList: createTableListStore(),
    unsaved: createUnsavedRows(),
    memory: {
      read: (key: string) => kept.get(key) ?? null,
      write: (key: string, text: string) => void kept.set(key, text),
      forget: (key: string) => void kept.delete(key),
    },
    currentUser: { id: 'lin', name: '林怡君' },
    toast: {
      show(toast: Toast) {
        toasts.push(toast);
        warnings.push(toast.title);
      },
    },
    clipboard: {
      async writeText(text: string) {
        copied.push(text);
        return true;
      },
    },
    isOnline: () => connection.isOnline,
    timers,
  } satisfies BoardParts;
  return {
    parts,
    timers,
    warnings,
    toasts,
    copied,
    connection,
    /** What the stores wrote into the device's storage. */
    kept,
  };
}
