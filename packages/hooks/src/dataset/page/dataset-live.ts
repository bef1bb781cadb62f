import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { TableChangeMarkSource } from '@velmora/sync/custom-table/table-change-mark';
import { useEffect, useState } from 'react';
import { holdValue } from '../../shared/hold-value';
import { useLatest } from '../../shared/use-latest';
import { createLiveReread } from '../../table-view/live/live-reread';
import { useTableChangeMarks } from '../../table-view/live/table-change-marks';
import { useTableChannels } from '../../table-view/live/table-channels';
import { readQuietly } from '../../table-view/read-quietly';
import type { DatasetStores } from '../dataset-stores';

// Each is called once, by the page's frame. `tableId` is the table of the view on screen, and `onReread` hears that the
// rows were read again.

/** Begins a visit. Returns the function that ends it. */
export function startDataset({ lists, rowBox, cellEdit }: DatasetStores): () => void {
  void readQuietly(lists.ensureLoaded);
  const stop = rowBox.start();
  return () => {
    cellEdit.getState().end();
    stop();
    lists.leave();
  };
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
  { rows, pickedView, openBoxes, untouched }: DatasetStores,
  source: TableChangeMarkSource | null,
  tableId: string | null,
  onReread: () => void,
): void {
  const latest = useLatest(onReread);
  const [live] = useState(() =>
    createLiveReread({
      readLists: pickedView.rereadLists,
      holdsLists: () => !untouched(),
      async readRows() {
        if (await rows.rereadHeld()) latest.read()();
      },
    }),
  );
  useEffect(() => openBoxes.subscribe(live.released), [openBoxes, live]);
  useTableChangeMarks(tableId === null ? [] : [tableId], source, {
    rowsChanged: live.rowsChanged,
    fieldsChanged: live.listsChanged,
    viewsChanged: live.listsChanged,
  });
}

/** Back online, everything is read again. Offline no rows are grouped, so grouped ones are read as one list. */
export function useDatasetBackOnline({ rows, pickedView }: DatasetStores, online: boolean): void {
  const [last] = useState(() => holdValue(online));
  useEffect(() => {
    if (last.read() === online) return;
    last.take(online);
    if (online) {
      void readQuietly(async () => {
        await pickedView.rereadLists();
        await rows.rereadHeld();
      });
    } else if (rows.store.getState().isGrouped) {
      void rows.load();
    }
  }, [last, rows, pickedView, online]);
}
