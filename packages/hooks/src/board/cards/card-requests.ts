import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import {
  archiveRow,
  forceDeleteRow,
  pinRow,
  readRow,
  restoreRow,
  trashRow,
  unarchiveRow,
  unpinRow,
} from '@velmora/core/custom-data/row/row-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { ViewRef } from '@velmora/core/table-view/view-ref';

/** The actions after which the row is no longer among the shown cards. */
export type LeavingStep = 'archive' | 'unarchive' | 'trash' | 'restore' | 'forceDelete';

export interface BoardCardRequests extends Record<
  LeavingStep | 'pin' | 'unpin',
  (rowId: string) => Promise<void>
> {
  /** Reads the row as the person may see it. */
  readCard(rowId: string): Promise<CustomDataRow>;
}

export const boardCardRequestsOver = (
  http: HttpClient,
  /** The shown view, if there is exactly one. It decides which values of a card the person may see. */
  through: () => ViewRef | null,
): BoardCardRequests => ({
  archive: (rowId) => archiveRow(http, rowId),
  unarchive: (rowId) => unarchiveRow(http, rowId),
  trash: (rowId) => trashRow(http, rowId),
  restore: (rowId) => restoreRow(http, rowId),
  forceDelete: (rowId) => forceDeleteRow(http, rowId),
  pin: (rowId) => pinRow(http, rowId),
  unpin: (rowId) => unpinRow(http, rowId),
  readCard: (rowId) => readRow(http, rowId, through()),
});
