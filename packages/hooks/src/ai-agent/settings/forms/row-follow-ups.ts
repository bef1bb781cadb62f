import type { PanedTab } from '@velmora/core/ai-agent/settings-panes';
import type { AiAgentNavigator } from '@velmora/core/ai-agent/settings/lists/list-navigator';

/** How one tab of the settings changes its cached list. */
export interface RowKind<Row> {
  put(row: Row): void;
  drop(id: string): void;
  markStale(): void;
  /** If the read fails, returns the previous rows. */
  reload(): Promise<readonly Row[]>;
  lookAgain(): void;
  afterWrite?(): void;
}

/**
 * What happens after a successful write. The list is always updated. The address changes only if it still shows the row
 * that was written, because the person may have opened another one.
 */
export function rowFollowUps<Row extends { id: string }>(
  navigator: Pick<AiAgentNavigator, 'shownRow' | 'isOnTab' | 'openRow' | 'go'>,
  tab: PanedTab,
  kind: RowKind<Row>,
) {
  return {
    saved(row: Row, stillOnPage: boolean, from: string | null) {
      kind.put(row);
      kind.afterWrite?.();
      if (stillOnPage) openSavedRowOn(navigator, tab, row.id, from);
    },
    deleted(id: string) {
      kind.drop(id);
      kind.afterWrite?.();
      if (navigator.shownRow(tab) === id) navigator.go(tab, null, { replace: true });
    },
    permissionsChanged() {
      if (navigator.isOnTab(tab)) void reloadAndCloseWhenGone(navigator, tab, kind.reload);
      else kind.markStale();
    },
    mayDiffer() {
      kind.lookAgain();
      kind.afterWrite?.();
    },
  };
}

/** Opens the saved row, unless the person has left `from`, the row that was open when the save began. */
export function openSavedRowOn(
  navigator: Pick<AiAgentNavigator, 'shownRow' | 'openRow'>,
  tab: PanedTab,
  id: string,
  from: string | null,
): void {
  const shown = navigator.shownRow(tab);
  if (shown === from || shown === id) navigator.openRow(tab, id);
}

export async function reloadAndCloseWhenGone(
  navigator: Pick<AiAgentNavigator, 'shownRow' | 'go'>,
  tab: PanedTab,
  reload: () => Promise<readonly { id: string }[]>,
): Promise<void> {
  const rows = await reload();
  const shown = navigator.shownRow(tab);
  // oxlint-disable-next-line velmora/late-move -- the row on the screen no longer exists
  if (shown !== null && !rows.some(({ id }) => id === shown)) navigator.go(tab, null, { replace: true });
}
