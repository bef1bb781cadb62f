/*
 * Turns the settings address into the navigator that a row list and its forms work with, and
 * writes the address when a row is opened. The open row is read from the address, while the form
 * of a new row is remembered in state. Opening goes through `move`, which first asks whether the
 * present form may be left and then calls `go`; `go` itself writes the address without asking.
 */
import { useAddressWriter } from '@velmora/app-shared/address/use-address-writer';
import { pageOfList, rowOnTab } from '@velmora/core/ai-agent/ai-agent-address';
import type { PanedTab } from '@velmora/core/ai-agent/settings-panes';
import type { AiAgentNavigator } from '@velmora/core/ai-agent/settings/lists/list-navigator';
import {
  ROW_FORM_PANES,
  settingsRowPath,
  settingsTabOfList,
  type RowFormTab,
} from '@velmora/core/settings/row-form-tabs';
import { listPageAt } from '@velmora/core/settings/settings-address';
import { openToWrite } from '@velmora/hooks/shared/open-to-write';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import { useState } from 'react';
import { useLocation } from 'react-router';

export interface SettingsListNavigation {
  frame: AiAgentNavigator;
  /** True if the form of a new row is open, which has no id for the address. */
  creating: boolean;
  /** True if a narrow frame shows the list although a row is open. */
  mobileListOpen: boolean;
}

export function useSettingsListNavigation(tab: RowFormTab): SettingsListNavigation {
  const { pathname } = useLocation();
  const writer = useAddressWriter();
  const mayLeave = useMayLeave();
  const [newRowList, setNewRowList] = useState<PanedTab | null>(null);
  const [mobileListOpen, setMobileListOpen] = useState(false);

  const ownList = ROW_FORM_PANES[tab].list;
  // An address that is no list page counts as this tab's list with no open row, so `page` always
  // has a value.
  const page = listPageAt(pathname) ?? pageOfList(ownList, null);
  // Read at the time of the call, whereas `page` belongs to the render. A save that ends later can
  // thus ask what is shown by then.
  const shownPage = () => listPageAt(writer.shownPath());

  // Does nothing if the list has no settings path, or if another tab is already shown.
  function move(list: PanedTab, rowId: string | null, pane?: string, isPicked = false): void {
    const target = pathOf(list, rowId, pane);
    if (target === null || !frame.isOnTab(list)) return;
    const open = () => {
      setNewRowList(rowId === null ? list : null);
      setMobileListOpen(false);
      frame.go(list, rowId, { pane });
    };
    const go = isPicked ? () => openToWrite(open, '[data-test="settings-list-panel"]') : open;
    // A plain `true` opens the row at once, in the same event. Otherwise the move waits for the
    // promise, and a no leaves both state and address as they were.
    const answer = mayLeave(target);
    if (answer === true) go();
    else void answer.then((yes) => yes && go());
  }

  const frame: AiAgentNavigator = {
    page,
    go(list, rowId = null, { pane, replace = false } = {}) {
      const path = pathOf(list, rowId, pane);
      if (path !== null) writer.write(path, { replace });
    },
    openRow: move,
    pickRow: (list, id) => move(list, id, undefined, true),
    openNewRow: (list) => move(list, null, undefined, true),
    // Clears the state only if it belongs to `list`, so a late call for one list cannot close the
    // new row of another.
    closeNewRow: (list) => setNewRowList((held) => (held === list ? null : held)),
    // The address has the last word: `newRowList` may still be set after a direct `go` to a saved
    // row, but the row id then makes this false.
    isCreating: (list) => newRowList === list && page.tab === list && page.rowId === null,
    isOnTab: (list) => shownPage()?.tab === list,
    shownRow(list) {
      const shown = shownPage();
      return shown && rowOnTab(shown, list);
    },
    openMobileSidebar: () => setMobileListOpen(true),
  };

  return { frame, creating: frame.isCreating(ownList), mobileListOpen };
}

function pathOf(list: PanedTab, rowId: string | null, pane?: string): string | null {
  const tab = settingsTabOfList(list);
  return tab && settingsRowPath(tab, rowId, pane);
}
