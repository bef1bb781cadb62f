import { fireFocusedChange } from '@velmora/core/web/keyboard/fire-focused-change';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useAskBeforeLeaving, useSendOnPageLeave } from '../../live-body/page-leave-scope';
import { useOnChange } from '../../shared/use-on-change';
import { useTableChannels } from '../../table-view/live/table-channels';
import { useListReread, type PageReread } from '../../table-view/live/use-live-reread';
import { readQuietly } from '../../table-view/read-quietly';
import type { DatasetStores } from '../dataset-stores';

// The following functions are each called once by the page. `tableId` is the table of the shown view. `onReread` is
// called when the rows were read again.

/** Begins a visit. Returns the function that ends it. */
export function startDataset({ lists, rowBox, cellEdit, cellSaves, groups }: DatasetStores): () => void {
  void readQuietly(lists.ensureLoaded);
  const stops = [rowBox.start(), groups.start()];
  return () => {
    cellEdit.getState().leave();
    cellSaves.leave();
    for (const stop of stops) stop();
    lists.leave();
  };
}

/**
 * Saves the text in an open cell when the window closes. The person is asked first if typed text could be lost, because
 * a save is running, the site has refused it or the site cannot be reached.
 */
export function useDatasetPageLeave({ cellEdit, cellSaves }: DatasetStores, online: boolean): void {
  useAskBeforeLeaving(
    (isSignOut) =>
      cellSaves.unsaved.store.getState().patches.size > 0 ||
      cellEdit.getState().refused.size > 0 ||
      ((isSignOut || !online) && cellEdit.getState().hasNewWords()),
  );
  useSendOnPageLeave((going) => {
    // If the page is only hidden, the person may return to it and continue typing.
    if (!going) return;
    fireFocusedChange();
    cellEdit.getState().end();
  });
}

/** Updates the page after imports, Bulk Changes and changed permissions. The open row does not change. */
export function useDatasetTableChannels(
  { rows, bulk, importCount }: DatasetStores,
  socket: Pick<CollabSocket, 'join' | 'leave'> | null,
  tableId: string | null,
  onReread: () => void,
  live: PageReread,
): void {
  const rereadWithoutSelection = async () => {
    bulk.selection.getState().clear();
    if ((await rows.rereadHeld()) === 'answered') onReread();
  };

  useTableChannels(tableId === null ? [] : [tableId], socket, {
    onRejoined: live.listsChanged,
    onImportFinished(succeeded) {
      importCount.setState(({ count }) => ({ count: count + 1 }));
      if (succeeded) void rereadWithoutSelection();
    },
    onBulkChangeFinished(id) {
      bulk.progress.getState().finished(id);
      void rereadWithoutSelection();
    },
    onPermissionsChanged: live.accessChanged,
  });
}

/** Reads again what others have changed, without scrolling. Selected rows and the cell that is being edited stay. */
export const useDatasetLiveReread = (
  { rows, pickedView, openBoxes, lists, inUse }: DatasetStores,
  source: TableChangeMarkSource | null,
  tableId: string | null,
  onReread: () => void,
): PageReread =>
  useListReread(
    { openBoxes, lists, inUse, readLists: pickedView.rereadLists, rereadHeld: rows.rereadHeld },
    source,
    tableId === null ? [] : [tableId],
    onReread,
  );

/**
 * Reads everything again when the connection returns. Offline, rows cannot be grouped, so grouped ones are read as one
 * list.
 */
export function useDatasetBackOnline(
  { rows, cellEdit }: DatasetStores,
  online: boolean,
  { accessChanged }: PageReread,
): void {
  useOnChange(online, (isOnline) => {
    if (isOnline) {
      cellEdit.getState().backOnline();
      accessChanged();
    } else if (rows.store.getState().isGrouped) {
      void rows.load();
    }
  });
}
