import type { DraftCalendarSeed, DraftOverride } from '@velmora/core/custom-data/draft/draft-seeds';
import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { PersonValue } from '@velmora/core/custom-table/field/person-value';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { Timers } from '@velmora/core/time/timers';
import type { UnsavedRows } from '../unsaved-rows/unsaved-rows';

/** Values that can change while the dialog is open. They are functions, so that the current value is used. */
export interface RowModalOptions {
  row(): BoxRow;
  view(): TableView | null;
  table(): CustomTable | null;
  socketId(): string | null;
  now(): Date;
  /** Writes the Default Value of 內容 into the editor. */
  seedBody(text: string): void;
  /** Remembers to add a link to the new page in its parent. `parentId` is null for a page at the top level. */
  queueChildBlock(parentId: string | null, childId: string): void;
  openPage(link: string): void;
  /** Called with each row that was saved, read or created. */
  onUpdated(row: CustomDataRow): void;
  onClose(): void;
  calendar?(): DraftCalendarSeed | null;
  overrides?(): readonly DraftOverride[];
}

/** Everything that the dialog of a row needs. */
export interface RowModalParts extends RowModalOptions {
  http: HttpClient;
  /** The page's record of unsaved changes. Through it, all other screens show what is typed in the dialog. */
  unsaved: UnsavedRows;
  /** The person who has opened the dialog. */
  person: PersonValue;
  /**
   * Tells the person what was not saved, even if the dialog was closed. `typed` is text that is no longer visible
   * anywhere.
   */
  warn(words: string, typed?: string): void;
  timers?: Timers;
}
