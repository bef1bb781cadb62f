/*
 * Hands the visit, with its stores, down to the components. The context starts as null, so
 * `useDataset` needs a provider above it.
 */
import type { Visit } from '@velmora/app-shared/table-view/addressed-page';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { useRequiredContext } from '@velmora/hooks/shared/use-required-context';
import { createContext } from 'react';

export const DatasetContext = createContext<Visit<DatasetStores> | null>(null);

export const useDataset = () => useRequiredContext(DatasetContext, 'DatasetApp');
