import type { AiAgentPage } from '../../ai-agent-address';
import type { PanedTab } from '../../settings-panes';

/** How a settings list, its panel and its form move through the addresses. */
export interface AiAgentNavigator {
  /** The page at the last draw. After a response, ask `shownRow` and `isOnTab`: the person may have left the page. */
  page: AiAgentPage;
  /** Writes the address without asking. */
  go(list: PanedTab, rowId?: string | null, options?: { pane?: string; replace?: boolean }): void;
  /** Opens the row's first pane, after the Leave Question. */
  openRow(list: PanedTab, id: string): void;
  openNewRow(list: PanedTab): void;
  closeNewRow(list: PanedTab): void;
  isCreating(list: PanedTab): boolean;
  isOnTab(list: PanedTab): boolean;
  shownRow(list: PanedTab): string | null;
  /** Shows the list again where there is no room for it beside the panel. */
  openMobileSidebar(): void;
}
