import { fireFocusedChange } from '@velmora/core/web/keyboard/fire-focused-change';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useHoldThePageBack, useSendAsThePageLeaves } from '../../live-body/page-leave-scope';
import { useLatest } from '../../shared/use-latest';
import { useOnChange } from '../../shared/use-on-change';
import { useTableChannels } from '../../table-view/live/table-channels';
import { useLiveReread } from '../../table-view/live/use-live-reread';
import { readQuietly } from '../../table-view/read-quietly';
import type { DatasetStores } from '../dataset-stores';

// Each is called once, by the page's frame. `tableId` is the table of the view on screen, and `onReread` hears that the
// rows were read again.

/** Begins a visit. Returns the function that ends it. */
export function startDataset({ lists, rowBox, cellEdit, cellSaves }: DatasetStores): () => void {
  void readQuietly(lists.ensureLoaded);
  const stop = rowBox.start();
  return () => {
    cellEdit.getState().end();
    cellSaves.leave();
    stop();
    lists.leave();
  };
}

/**
 * Sends the words in an open cell as the window closes. The person is asked first while that could lose something: a
 * save is under way, or no site would take the words.
 */
export function useDatasetPageLeave({ cellEdit, cellSaves }: DatasetStores, online: boolean): void {
  useHoldThePageBack(
    (isSignOut) =>
      cellSaves.store.getState().sent.size > 0 ||
      ((isSignOut || !online) && cellEdit.getState().hasNewWords()),
  );
  useSendAsThePageLeaves((going) => {
    // A page that is only hidden may return to a box in which somebody still types.
    if (!going) return;
    fireFocusedChange();
    cellEdit.getState().end();
  });
}

/** Hears of imports, of the end of Bulk Changes and of changed rights. The open row box stays as it is. */
export function useDatasetTableChannels(
  { rows, bulk, importCount, pickedView }: DatasetStores,
  socket: Pick<CollabSocket, 'join' | 'leave'> | null,
  tableId: string | null,
  onReread: () => void,
): void {
  const rereadRows = async () => {
    if (await rows.rereadHeld()) onReread();
  };
  const rowsAreOthers = () => {
    bulk.selection.getState().clear();
    void rereadRows();
  };

  useTableChannels(tableId === null ? [] : [tableId], socket, {
    onImportFinished(succeeded) {
      importCount.setState(({ count }) => ({ count: count + 1 }));
      if (succeeded) rowsAreOthers();
    },
    onBulkChangeFinished(id) {
      bulk.progress.getState().finished(id);
      rowsAreOthers();
    },
    onPermissionsChanged: () =>
      void readQuietly(async () => {
        await pickedView.rereadLists();
        await rereadRows();
      }),
  });
}

/** Reads again what others changed, without moving the screen. Ticked rows and a cell that is typed in stay. */
export function useDatasetLiveReread(
  { rows, pickedView, openBoxes }: DatasetStores,
  source: TableChangeMarkSource | null,
  tableId: string | null,
  onReread: () => void,
): void {
  const latest = useLatest(onReread);
  const steps = {
    openBoxes,
    readLists: pickedView.rereadLists,
    async readRows() {
      if (await rows.rereadHeld()) latest.read()();
    },
  };
  useLiveReread(steps, source, tableId === null ? [] : [tableId]);
}

/** Back online, everything is read again. Offline no rows are grouped, so grouped ones are read as one list. */
export function useDatasetBackOnline({ rows, pickedView, cellSaves }: DatasetStores, online: boolean): void {
  useOnChange(online, (isOnline) => {
    if (isOnline) {
      cellSaves.backOnline();
      void readQuietly(async () => {
        await pickedView.rereadLists();
        await rows.rereadHeld();
      });
    } else if (rows.store.getState().isGrouped) {
      void rows.load();
    }
  });
}
