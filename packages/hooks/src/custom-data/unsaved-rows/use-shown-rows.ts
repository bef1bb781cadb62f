import type { BoxRow, CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { rowWith } from '@velmora/core/custom-data/row/row-patch';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { usePageServices } from '../../page/page-services-context';
import { type UnsavedRows, unsavedRowsOf } from './unsaved-rows';

type Source = Pick<UnsavedRows, 'store'>;

/** The row with the changes that are being saved. */
export const useShownRow = <Row extends BoxRow>({ store }: Source, row: Row): Row =>
  useStore(store, ({ patches }) => rowWith(row, patches.get(row.id ?? '')));

/** The same for a list, without the rows that are leaving it. */
export function useShownRows({ store }: Source, rows: readonly CustomDataRow[]): readonly CustomDataRow[] {
  const patches = useStore(store, (state) => state.patches);
  return useMemo(() => {
    if (!rows.some(({ id }) => patches.has(id))) return rows;
    return rows.map((row) => rowWith(row, patches.get(row.id))).filter((row) => !('leaves' in row));
  }, [rows, patches]);
}

/** For the dialog of a row, which lays by itself what is typed in it over the row. */
export const useRowOfDialog = <Row extends BoxRow>(row: Row): Row =>
  useStore(unsavedRowsOf(usePageServices()).store, ({ outsideDialogs }) =>
    rowWith(row, outsideDialogs.get(row.id ?? '')),
  );
