import { defaultPaneOf, type PanedTab, type PaneOf } from '@velmora/core/ai-agent/settings-panes';
import type { AiAgentNavigator } from '@velmora/core/ai-agent/settings/lists/list-navigator';
import { useState } from 'react';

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
