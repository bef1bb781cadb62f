/*
 * Connects the general history dialog to one row. The row's id gives the path, the view goes along
 * with it, and each record the dialog hands back is drawn by `RowHistoryContent` with the caller's
 * cells. The rights to restore and the callbacks around reading and restoring stay with the caller
 * and pass through unchanged.
 */
import { notRestoredNote, rowHistoryBasePath } from '@velmora/core/custom-data/row-modal/row-history';
import type { RowModalCell } from '@velmora/core/custom-table/field-layout/row-layout';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { HistoryDialog, type HistoryDialogProps } from '../../history/history-dialog';
import { RowHistoryContent } from './row-history-content';

export interface RowHistoryDialogProps extends Pick<
  HistoryDialogProps,
  'canRestore' | 'canPressRestore' | 'beforeRead' | 'beforeRestore' | 'onRestored' | 'onClose'
> {
  rowId: string;
  /** The view through which the row is open. */
  through: ViewRef | null;
  /**
   * These come from the table's current fields, not from the record.
   */
  cells: readonly RowModalCell[];
  /** Whether the row's body is on the screen. */
  showsBody: boolean;
}

export const RowHistoryDialog = ({ rowId, through, cells, showsBody, ...dialog }: RowHistoryDialogProps) => (
  <HistoryDialog
    {...dialog}
    basePath={rowHistoryBasePath(rowId)}
    through={through}
    restoreNote={(record) => notRestoredNote(record, showsBody)}
    renderRecord={(record) => <RowHistoryContent record={record} cells={cells} />}
  />
);
