import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { createContext, useContext } from 'react';

export interface Dataset {
  /** All that this visit of the 資料集 holds. */
  stores: DatasetStores;
  /** Begins the visit again, for one that could not read its lists. */
  startAnew(): void;
}

export const DatasetContext = createContext<Dataset | null>(null);

export function useDataset(): Dataset {
  const dataset = useContext(DatasetContext);
  if (!dataset) throw new Error('This is only drawn inside the 資料集.');
  return dataset;
}
