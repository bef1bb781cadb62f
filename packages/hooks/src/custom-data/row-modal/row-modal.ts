import type { StoreApi } from 'zustand/vanilla';
import type { RowBodyPort, RowBodySnapshot } from '../row-body/row-body-port';
import type { RowConvertStore } from '../row-dialogs/row-convert-store';
import type { RowHistoryStore } from '../row-dialogs/row-history-store';
import type { RowShareBoxStore } from '../row-dialogs/row-share-box-store';
import type { RowBirth } from '../row-saves/row-birth';
import type { RowFieldValues } from '../row-saves/row-field-values';
import type { RowSaveHint } from '../row-saves/row-save-hint';
import type { RowSaves } from '../row-saves/row-saves';
import type { RowTableChange } from '../row-saves/row-table-change';
import type { RequiredHold } from './required-hold';
import type { RowModalClose } from './row-modal-close';

/** The state of one box that is open on a row or on a new row. */
export interface RowModal {
  close: RowModalClose;
  birth: RowBirth;
  hint: RowSaveHint;
  saves: RowSaves;
  fields: RowFieldValues;
  tableChange: RowTableChange;
  convert: RowConvertStore;
  history: RowHistoryStore;
  shareBox: RowShareBoxStore;
  hold: RequiredHold;
  body: RowBodyPort;
  bodySnapshot: StoreApi<RowBodySnapshot>;
  /** Puts the Default Values into a new row, once the box is on screen. */
  open(): void;
  /** The screen draws 內容, or no longer draws it. */
  bodyDrawn(drawn: boolean): void;
  /** The box is taken away. Sends what it still holds. */
  pullOut(): void;
}
