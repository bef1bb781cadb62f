import { beginWhenReady } from '@velmora/core/async/begin-when-ready';
import type { TableChangeMarkSource } from '../custom-table/table-change-mark';

/** A source whose code is only loaded when the first table is watched. */
export function createLazyTableChangeMarks(
  load: () => Promise<TableChangeMarkSource>,
): TableChangeMarkSource {
  return {
    watch: (tableId, listener) =>
      beginWhenReady(
        load(),
        (source) => source.watch(tableId, listener),
        (error) => console.warn('[sync] the Table Change Marks could not be loaded:', error),
      ),
  };
}
