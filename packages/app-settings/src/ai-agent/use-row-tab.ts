import { useQueryClient, type QueryClient } from '@tanstack/react-query';
import { paneOnTab, rowOnTab } from '@velmora/core/ai-agent/ai-agent-address';
import { defaultPaneOf, type PanedTab, type PaneOf } from '@velmora/core/ai-agent/settings-panes';
import type { AiAgentNavigator } from '@velmora/core/ai-agent/settings/lists/list-navigator';
import { rowSubject } from '@velmora/core/ai-agent/settings/lists/row-subject';
import type { HttpClient } from '@velmora/core/http/http-client';
import { rowFollowUps } from '@velmora/hooks/ai-agent/settings/forms/row-follow-ups';
import {
  createRowPanelStore,
  type RowPanelStore,
  type RowRequests,
  type RowTypes,
} from '@velmora/hooks/ai-agent/settings/forms/row-panel-store';
import type { RowBinding } from '@velmora/hooks/ai-agent/settings/forms/use-row-form';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useTabComesBack } from '@velmora/shell/frame/use-tab-comes-back';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useLayoutEffect, useState } from 'react';

/** What is different for each of the three lists: the requests, and the functions that update the cached list. */
export interface RowList<T extends RowTypes, List extends PanedTab> {
  list: List;
  requests(http: HttpClient): RowRequests<T>;
  /** Adds the row to the cached list, or replaces it there. */
  put(client: QueryClient, row: T['row']): void;
  /** Removes a deleted row from the cached list. */
  drop(client: QueryClient, id: string): void;
  markStale(client: QueryClient): void;
  reload(client: QueryClient): Promise<readonly T['row'][]>;
  /** Reads the list again without showing that it is being read. */
  lookAgain(client: QueryClient, http: HttpClient): Promise<void>;
  /** Called after each write of this list, to update other cached data. */
  afterWrite?(client: QueryClient): void;
}

/** Finds the open row in `rows`, and applies saved changes to the cached list and the address. */
export function useRowTab<T extends RowTypes, List extends PanedTab>(
  frame: AiAgentNavigator,
  kind: RowList<T, List>,
  rows: readonly T['row'][],
  newPermissions: string | null = null,
): RowBinding<T, List> {
  const { list } = kind;
  const client = useQueryClient();
  const http = useHttpClient();
  const isMounted = useIsMounted();
  const panel = useRowPanel(list, kind.requests);
  // Other people and windows change these rows too, so they are read again when the person returns. The old rows stay
  // meanwhile, because the click that has brought the window to the front may be on one of them.
  useTabComesBack(() => kind.lookAgain(client, http), true);

  const rowId = rowOnTab(frame.page, list);
  const creating = frame.isCreating(list);
  const addressPane = paneOnTab(frame.page, list);
  const { pane, pick } = useRowPane(list, { rowId, creating, addressPane, go: frame.go });
  const openPane = useLatest<string>(pane);

  const followUps = rowFollowUps<T['row']>(frame, list, {
    put: (row) => kind.put(client, row),
    drop: (id) => kind.drop(client, id),
    markStale: () => kind.markStale(client),
    reload: () => kind.reload(client),
    lookAgain: () => void kind.lookAgain(client, http),
    afterWrite: () => kind.afterWrite?.(client),
  });

  return {
    list,
    subject: rowSubject(
      rows.find(({ id }) => id === rowId),
      creating,
      newPermissions,
    ),
    pane,
    pickPane: pick,
    panel,
    // A save calls the functions of the render in which it was started, so `rowId` is the row that was open then.
    reports: {
      ...followUps,
      saved(row, press) {
        const isWaiting = press?.isStillWaiting() ?? false;
        followUps.saved(row, isWaiting && isMounted(), rowId);
        // The form of a new row becomes that of the saved row. If the person has gone on in it, its tab stays open.
        const isStillOpen = rowId === null && isMounted() && frame.shownRow(list) === null;
        if (press && !isWaiting && isStillOpen) frame.openRow(list, row.id, openPane.read());
      },
    },
  };
}

const panelsOf = oncePerPage(() => new Map<PanedTab, unknown>());

/**
 * The store of the panel. It exists once for each list and survives the tab, because a save may still be running when
 * the tab is opened again. The new form must wait for that save and then read its 權限 again, or it would send the old
 * Grant List.
 */
export function useRowPanel<T extends RowTypes>(
  list: PanedTab,
  requests: (http: HttpClient) => RowRequests<T>,
): RowPanelStore<T> {
  const panels = panelsOf(usePageServices());
  const http = useHttpClient();
  const [panel] = useState(() => {
    if (!panels.has(list)) panels.set(list, createRowPanelStore(requests(http)));
    return panels.get(list) as RowPanelStore<T>;
  });
  // The message about a deleted row must not be shown on a later visit.
  useLayoutEffect(() => panel.getState().closeDeletedNote(), [panel]);
  return panel;
}

/** The open tab of a saved row is in the address. A new row has no address, so its tab is stored here. */
export function useRowPane<List extends PanedTab>(
  list: List,
  row: { rowId: string | null; creating?: boolean; addressPane: PaneOf<List>; go: AiAgentNavigator['go'] },
) {
  const { rowId, creating = false, addressPane, go } = row;
  const [held, setHeld] = useState<PaneOf<List> | null>(null);
  if (!creating && held !== null) setHeld(null);

  return {
    pane: creating ? (held ?? defaultPaneOf(list)) : addressPane,
    pick(pane: PaneOf<List>, options?: { replace?: boolean }): void {
      if (creating) setHeld(pane);
      else if (rowId) go(list, rowId, { ...options, pane });
    },
  };
}
