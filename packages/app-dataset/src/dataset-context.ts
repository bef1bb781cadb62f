import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { createContext, useContext } from 'react';

export const DatasetContext = createContext<{ stores: DatasetStores } | null>(null);

/** All that this visit of the 資料集 holds. */
export function useDataset(): { stores: DatasetStores } {
  const dataset = useContext(DatasetContext);
  if (!dataset) throw new Error('This is only drawn inside the 資料集.');
  return dataset;
}
