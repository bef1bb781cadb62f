import type { PanedTab } from '@velmora/core/ai-agent/settings-panes';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  createRowPanelStore,
  type RowPanelStore,
  type RowRequests,
  type RowTypes,
} from '@velmora/hooks/ai-agent/settings/forms/row-panel-store';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useLayoutEffect, useState } from 'react';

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
