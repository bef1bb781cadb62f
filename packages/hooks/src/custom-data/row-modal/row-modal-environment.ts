import type { DraftCalendarSeed, DraftOverride } from '@velmora/core/custom-data/draft/draft-seeds';
import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { PersonValue } from '@velmora/core/custom-table/field/person-value';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { Timers } from '@velmora/core/time/timers';

/** What changes while a box is open. Each member is asked when it is needed. */
export interface RowModalOptions {
  row(): BoxRow;
  view(): TableView | null;
  table(): CustomTable | null;
  socketId(): string | null;
  now(): Date;
  /** Writes 內容's Default Value into the editor. */
  seedBody(text: string): void;
  /** Owes a page the link to a new page under it. Null for a page at the top. */
  queueChildBlock(parentId: string | null, childId: string): void;
  openPage(link: string): void;
  /** Hears of every row that a save, a read or the making of a new row brings. */
  onUpdated(row: CustomDataRow): void;
  onClose(info: { bodySaved: boolean }): void;
  calendar?(): DraftCalendarSeed | null;
  overrides?(): readonly DraftOverride[];
}

/** All that the box of one row is handed. */
export interface RowModalEnvironment extends RowModalOptions {
  http: HttpClient;
  /** Whoever opens the box. */
  person: PersonValue;
  /** Tells the person what was not saved, also when the box is gone. `typed` is what no box shows any more. */
  warn(words: string, typed?: string): void;
  /** Somebody else typed in the same card at once, and only one of the two texts could stay. */
  onOvertaken(card: string, lost: string, kept: string): void;
  timers?: Timers;
}
