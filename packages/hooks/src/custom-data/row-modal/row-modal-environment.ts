import type { CustomDataRow, BoxRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { LocalRange } from '@velmora/core/custom-data/draft/calendar-seed';
import type { PersonValue } from '@velmora/core/custom-table/field/person-value';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { TableView } from '@velmora/core/table-view/table-view';

/** What a new row of a calendar was opened on. */
export interface DraftCalendarSeed {
  range: LocalRange;
  /** The view's 行事曆欄位. */
  fieldId: number | null;
}

/** Replaces the Default Value of a field in a new row. Null leaves the field empty. */
export interface DraftOverride {
  fieldId: number;
  value: unknown;
}

/** What the box of one row is handed. Everything but `http` and `person` is asked each time that it is needed. */
export interface RowModalEnvironment {
  http: HttpClient;
  /** Whoever opens the box. */
  person: PersonValue;
  row(): BoxRow;
  view(): TableView | null;
  table(): CustomTable | null;
  socketId(): string | null;
  now(): Date;
  /** Writes 內容's Default Value into the editor. */
  seedBody(text: string): void;
  /** Owes a page the link to a new page under it. Null for a page at the top. */
  queueChildBlock(fatherId: string | null, childId: string): void;
  openPage(link: string): void;
  /** Hears of every row that a save, a read or the making of a new row brings. */
  onUpdated(row: CustomDataRow): void;
  onClose(info: { bodySaved: boolean }): void;
  /** Tells the person what was not saved, wherever they are by now. */
  warn(words: string): void;
  calendar?(): DraftCalendarSeed | null;
  overrides?(): readonly DraftOverride[];
}
