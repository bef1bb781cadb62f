import type { AiAgentPage } from '../../ai-agent-address';
import type { PanedTab } from '../../settings-panes';

/** How a settings list and the form beside it change the address. */
export interface AiAgentNavigator {
  /**
   * The page at the last render. After a response, ask `shownRow` and `isOnTab` instead, because the person may have
   * left the page.
   */
  page: AiAgentPage;
  /** Changes the address without asking about unsaved changes. */
  go(list: PanedTab, rowId?: string | null, options?: { pane?: string; replace?: boolean }): void;
  /** Opens the row's first pane, or the given one. Asks first if there are unsaved changes. */
  openRow(list: PanedTab, id: string, pane?: string): void;
  /** Opens the row that the person has picked, so that they can write in its form at once. */
  pickRow(list: PanedTab, id: string): void;
  openNewRow(list: PanedTab): void;
  closeNewRow(list: PanedTab): void;
  isCreating(list: PanedTab): boolean;
  isOnTab(list: PanedTab): boolean;
  shownRow(list: PanedTab): string | null;
  /** Shows the list again on a narrow screen, where the form covers it. */
  openMobileSidebar(): void;
}
