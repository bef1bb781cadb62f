import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { rowWith } from '@velmora/core/custom-data/row/row-patch';
import type { HttpClient } from '@velmora/core/http/http-client';
import { followingRowModal } from '@velmora/hooks/custom-data/row-modal/following-row-modal';
import { createDatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import type { HandTimers } from '../hand-timers';
import { testedViewPage } from './tested-view-page';

const LIN = { id: 'lin', name: '林怡君', avatarUrl: null };

/** The 資料集 with one view, and the dialog of its open row. It does what the screen would do, but draws nothing. */
export async function openGridWindow(http: HttpClient, viewId: string, timers: HandTimers) {
  const { parts, warnings } = testedViewPage(http, 'dataset');
  const stores = createDatasetStores({ ...parts, timers });
  const { rowBox, unsaved } = stores;
  const stops = [rowBox.start(), stores.groups.start()];
  await stores.lists.ensureLoaded();
  await stores.pickedView.select(viewId);

  let dialog: (ReturnType<typeof followingRowModal> & { openCount: number }) | null = null;
  function draw(): void {
    const { row, view, openCount } = rowBox.store.getState();
    if (dialog && (!row || dialog.openCount !== openCount)) {
      void dialog.modal.sendLastChanges();
      dialog = null;
    }
    if (!row) return;
    const input = {
      row: rowWith(row, unsaved.store.getState().outsideDialogs.get(row.id ?? '')),
      view,
      table: () => stores.picked().table,
      person: LIN,
      socketId: () => null,
      now: () => new Date(timers.now()),
      seedBody() {},
      queueChildBlock() {},
      openPage() {},
      onUpdated: (fresh: CustomDataRow) => rowBox.updated(fresh, openCount),
      onClose: () => rowBox.close(openCount),
      warn: (words: string) => void warnings.push(words),
    };
    if (dialog) return dialog.follow(input);
    dialog = { ...followingRowModal(input, { http, unsaved, timers }), openCount };
    dialog.modal.open();
  }
  // Like React, it draws once for all changes of one moment.
  let isPlanned = false;
  function planDraw(): void {
    if (isPlanned) return;
    isPlanned = true;
    queueMicrotask(() => {
      isPlanned = false;
      draw();
    });
  }
  stops.push(rowBox.store.subscribe(planDraw), unsaved.store.subscribe(planDraw));

  return {
    stores,
    warnings,
    modal: () => dialog?.modal ?? null,
    stop: () => stops.forEach((stop) => stop()),
  };
}
