import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { rowWith } from '@velmora/core/custom-data/row/row-patch';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { usePageServices } from '../../page/page-services-context';
import type { DrawnGroup } from '../rows-list/drawn-groups';
import { groupsWith, rowsWith } from './shown-rows';
import { type UnsavedRows, unsavedRowsOf } from './unsaved-rows';

type Source = Pick<UnsavedRows, 'store'>;

/** The row with the changes that are being saved. */
export const useShownRow = <Row extends BoxRow>({ store }: Source, row: Row): Row =>
  useStore(store, ({ patches }) => rowWith(row, patches.get(row.id ?? '')));

export function useShownRows({ store }: Source, rows: readonly CustomDataRow[]): readonly CustomDataRow[] {
  const patches = useStore(store, (state) => state.patches);
  return useMemo(() => rowsWith(rows, patches), [rows, patches]);
}

export function useShownGroups(
  { store }: Source,
  groups: readonly DrawnGroup[],
  fieldId: number | undefined,
): readonly DrawnGroup[] {
  const patches = useStore(store, (state) => state.patches);
  return useMemo(() => groupsWith(groups, patches, fieldId), [groups, patches, fieldId]);
}

/** For the dialog of a row, which lays by itself what is typed in it over the row. */
export const useRowOfDialog = <Row extends BoxRow>(row: Row): Row =>
  useStore(unsavedRowsOf(usePageServices()).store, ({ outsideDialogs }) =>
    rowWith(row, outsideDialogs.get(row.id ?? '')),
  );
