import type { DraftCalendarSeed, DraftOverride } from '@velmora/core/custom-data/draft/draft-seeds';
import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { type Read } from '@velmora/core/async/read';
import type { TableView } from '@velmora/core/table-view/table-view';
import { PageLeaveScope } from '@velmora/hooks/live-body/page-leave-scope';
import type { PickableRow } from './dialogs/table-picker-dialog';
import { RowModalBox } from './row-modal-box';
import type { RowModalLayer } from './row-modal-layer';

/**
 * An action that removes the row from the page. It must await `sendEdits` first, because the site accepts no changes to
 * a row in the 垃圾桶, for example. If that resolves to false, something could not be saved, the person has been told, and
 * the row must stay.
 */
export type LeavingStep = (sendEdits: () => Promise<boolean>) => unknown;

export interface RowModalProps {
  /** The id is null for a new row, until it is saved for the first time. */
  row: BoxRow;
  /** The view through which the row is open. */
  view: TableView | null;
  tables: readonly CustomTable[];
  /** The tables to which the row may be moved. */
  offered?: Read<readonly PickableRow[]>;
  /** Called after the dialog has closed. It must then be unmounted. */
  onClose: () => void;
  /** Called with each newer version of the row. */
  onUpdated: (row: CustomDataRow) => void;
  onTogglePin?: () => void;
  onArchive?: LeavingStep;
  onUnarchive?: LeavingStep;
  onTrash?: LeavingStep;
  /** The start date of a new row in a calendar. */
  calendar?: DraftCalendarSeed | null;
  /** Initial values of a new row. They replace the defaults of the view. */
  overrides?: readonly DraftOverride[];
  /** Not given if no other row can be open above or below. */
  layer?: RowModalLayer;
}

/**
 * The dialog in which a row is read and edited. Give it a new key each time it is opened, but keep the key when a new
 * row gets its id, because the person may be typing.
 */
export const RowModal = (props: RowModalProps) => (
  <PageLeaveScope>
    <RowModalBox {...props} />
  </PageLeaveScope>
);
