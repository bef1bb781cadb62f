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
 * A step after which the row leaves the page. Await `sendEdits` before it: the site takes no edit of a row in the trash,
 * for one. With false something could not be sent, the person was told, and the row is to stay.
 */
export type LeavingStep = (sendEdits: () => Promise<boolean>) => unknown;

export interface RowModalProps {
  /** Its id is null for a new row, until the first save that needs the row. */
  row: BoxRow;
  /** The view through which the row is open. */
  view: TableView | null;
  tables: readonly CustomTable[];
  /** The tables to which the row may be moved. */
  offered?: Read<readonly PickableRow[]>;
  /** The box has closed, and is to be drawn no longer. */
  onClose: (info: { bodySaved: boolean }) => void;
  /** Hears of every newer form of the row. */
  onUpdated: (row: CustomDataRow) => void;
  onTogglePin?: () => void;
  onArchive?: LeavingStep;
  onUnarchive?: LeavingStep;
  onTrash?: LeavingStep;
  /** The date that a new row of a calendar starts on. */
  calendar?: DraftCalendarSeed | null;
  /** Values that a new row starts on in place of the view's defaults. */
  overrides?: readonly DraftOverride[];
  /** Not given for a box that stands alone. */
  layer?: RowModalLayer;
}

/**
 * The box in which one row is read and edited, above the page that opens it. Give each opening a key of its own, and
 * keep that key while a new row gets its id: the person may be typing.
 */
export const RowModal = (props: RowModalProps) => (
  <PageLeaveScope>
    <RowModalBox {...props} />
  </PageLeaveScope>
);
