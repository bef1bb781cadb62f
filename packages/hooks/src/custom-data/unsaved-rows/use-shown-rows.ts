import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { rowWith, type RowPatches } from '@velmora/core/custom-data/row/row-patch';
import { useDeferredValue, useMemo } from 'react';
import { useStore } from 'zustand';
import { usePageServices } from '../../page/page-services-context';
import type { DrawnGroup } from '../rows-list/drawn-groups';
import { groupsWith, rowsWith } from './shown-rows';
import { type UnsavedRows, unsavedRowsOf } from './unsaved-rows';

type Source = Pick<UnsavedRows, 'store'>;

/** The row with the changes that are being saved. */
export const useShownRow = <Row extends BoxRow>({ store }: Source, row: Row): Row =>
  useStore(store, ({ patches }) => rowWith(row, patches.get(row.id ?? '')));

/**
 * The changes of all rows. What is typed in a dialog comes a moment later, because drawing the whole list behind it would
 * hold up the next keystroke.
 */
export function usePatches({ store }: Source): RowPatches {
  const state = useStore(store);
  const deferred = useDeferredValue(state);
  return deferred.outsideDialogs === state.outsideDialogs ? deferred.patches : state.patches;
}

/** The rows of a list with the changes that are being saved. Rows that these remove from the list are left out. */
export function useShownRows(unsaved: Source, rows: readonly CustomDataRow[]): readonly CustomDataRow[] {
  const patches = usePatches(unsaved);
  return useMemo(() => rowsWith(rows, patches), [rows, patches]);
}

export function useShownGroups(
  unsaved: Source,
  groups: readonly DrawnGroup[],
  fieldId: number | undefined,
): readonly DrawnGroup[] {
  const patches = usePatches(unsaved);
  return useMemo(() => groupsWith(groups, patches, fieldId), [groups, patches, fieldId]);
}

/** The row for its own dialog. What is typed in there is left out, because the dialog adds that by itself. */
export const useRowOfDialog = <Row extends BoxRow>(row: Row): Row =>
  useStore(unsavedRowsOf(usePageServices()).store, ({ outsideDialogs }) =>
    rowWith(row, outsideDialogs.get(row.id ?? '')),
  );
