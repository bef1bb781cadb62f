/*
 * Joins the shared handling of a new-row request to this app's stores: it supplies the path check
 * and the creation, and tries to settle the request whenever the page changes state.
 */
import { useNewRowRequest } from '@velmora/app-shared/table-view/use-new-row-request';
import type { PageAddressAnswer } from '@velmora/app-shared/table-view/use-page-address';
import { showsPageAlone } from '@velmora/core/table-view/page-path';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { createDatasetNewRowRequest } from '@velmora/hooks/dataset/page/dataset-new-row';
import { usePickedDatasetView } from '@velmora/hooks/dataset/use-dataset-view';
import { isAnyBoxOpen } from '@velmora/hooks/table-view/open-boxes';
import { useEffect, type ReactNode } from 'react';
import { useStore } from 'zustand';

/** Handles 新增資料集資料 in the program's menu. It waits until the page is ready and no dialog is open. */
export function useDatasetNewRowRequest(
  stores: DatasetStores,
  { settling, settlingNow }: Pick<PageAddressAnswer, 'settling' | 'settlingNow'>,
): ReactNode {
  const { settle, dialog } = useNewRowRequest({
    path: (path) => showsPageAlone('dataset', path),
    settlingNow,
    create: (page) => createDatasetNewRowRequest(stores, page),
  });

  const { view } = usePickedDatasetView(stores);
  const isRowOpen = useStore(stores.rowBox.store, ({ row }) => row !== null);
  const isCovered = useStore(stores.openBoxes, isAnyBoxOpen);
  // The effect reads only `settle`. The other values are listed to make it run again, for example
  // when a box closes; without them, a waiting request could miss that moment.
  useEffect(settle, [settle, settling, view, isRowOpen, isCovered]);
  return dialog;
}
