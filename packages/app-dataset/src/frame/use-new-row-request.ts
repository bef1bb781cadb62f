import { useNewItemRequest } from '@velmora/app-shared/hooks/use-new-item-request';
import { useRefusalToast } from '@velmora/app-shared/hooks/use-refusal-toast';
import type { PageAddressAnswer } from '@velmora/app-shared/table-view/use-page-address';
import { isDatasetGridPath } from '@velmora/core/dataset/dataset-path';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { createDatasetNewRowRequest } from '@velmora/hooks/dataset/page/dataset-new-row';
import { usePickedDatasetView } from '@velmora/hooks/dataset/use-dataset-view';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

/** 新增資料集資料 of the program's menu. It waits until the page has settled and no box stands over it. */
export function useDatasetNewRowRequest(
  stores: DatasetStores,
  { settling, settlingNow }: Pick<PageAddressAnswer, 'settling' | 'settlingNow'>,
): void {
  const warn = useRefusalToast();
  const [request] = useState(() => createDatasetNewRowRequest(stores, { settling: settlingNow, warn }));
  const { ask, settle } = request.getState();
  useNewItemRequest(isDatasetGridPath, true, ask);

  const { view } = usePickedDatasetView(stores);
  const isRowOpen = useStore(
    stores.rowBox.store,
    ({ openRowId, draft }) => openRowId !== null || draft !== null,
  );
  const isCovered = useStore(stores.openBoxes, ({ viewBox, unsaved }) => viewBox || unsaved);
  useEffect(settle, [settle, settling, view, isRowOpen, isCovered]);
}
