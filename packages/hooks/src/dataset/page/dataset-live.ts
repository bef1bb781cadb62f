import { fireFocusedChange } from '@velmora/core/web/keyboard/fire-focused-change';
import { useAskBeforeLeaving, useSendOnPageLeave } from '../../live-body/page-leave-scope';
import { useOnChange } from '../../shared/use-on-change';
import { useLiveList, type LiveSources } from '../../table-view/live/use-live-page';
import { readQuietly } from '../../table-view/read-quietly';
import type { DatasetStores } from '../dataset-stores';

// The following functions are each called once by the page.

/** Begins a visit. Returns the function that ends it. */
export function startDataset({
  lists,
  rowBox,
  cellEdit,
  cellSaves,
  columnSave,
  groups,
}: DatasetStores): () => void {
  void readQuietly(lists.ensureLoaded);
  const stops = [rowBox.start(), groups.start()];
  return () => {
    cellEdit.getState().leave();
    cellSaves.leave();
    columnSave.leave();
    for (const stop of stops) stop();
    lists.leave();
  };
}

/**
 * Saves the text in an open cell when the window closes. The person is asked first if typed text could be lost, because
 * the site has refused it or cannot be reached.
 */
export function useDatasetPageLeave({ cellEdit }: DatasetStores): void {
  useAskBeforeLeaving(
    (cannotSend) => cellEdit.getState().refused.size > 0 || (cannotSend && cellEdit.getState().hasNewWords()),
  );
  useSendOnPageLeave((going) => {
    // If the page is only hidden, the person may return to it and continue typing.
    if (!going) return;
    fireFocusedChange();
    cellEdit.getState().end();
  });
}

/**
 * Reads again what others have changed. The cell that is being edited stays. `tableId` is the table of the shown view.
 * `onReread` is called when the rows were read again.
 */
export function useLiveDataset(
  { rows, pickedView, bulk, cellEdit, ...page }: DatasetStores,
  sources: LiveSources,
  tableId: string | null,
  onReread: () => void,
): void {
  useOnChange(sources.online, (isOnline) => isOnline && cellEdit.getState().backOnline());
  const list = {
    ...page,
    rows,
    readLists: pickedView.rereadLists,
    onManyChanged(bulkChangeId?: string) {
      if (bulkChangeId !== undefined) bulk.progress.getState().finished(bulkChangeId);
      bulk.selection.getState().clear();
    },
  };
  useLiveList(list, sources, tableId === null ? [] : [tableId], onReread);
}
