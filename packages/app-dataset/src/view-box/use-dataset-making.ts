/*
 * Connects the shared making flow to the picked view of the dataset app, then builds the making
 * state on that flow.
 */
import { useViewMaking } from '@velmora/app-shared/table-view/use-view-making';
import { useViewMakeFlow } from '@velmora/hooks/table-view/making/use-view-make-flow';
import { useDataset } from '../dataset-context';

/** What 新增資料集 opens, and what follows once the view is made. */
export function useDatasetMaking() {
  const { pickedView } = useDataset().stores;
  const flow = useViewMakeFlow('dataset', {
    // Reads the store at each call, so the flow sees the current pick.
    pickedIds: () => [pickedView.store.getState().id ?? ''],
    pickAlone: pickedView.select,
  });
  return { flow, making: useViewMaking(flow) };
}

export type DatasetMaking = ReturnType<typeof useDatasetMaking>;
