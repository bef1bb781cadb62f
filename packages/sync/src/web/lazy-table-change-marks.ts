import type { TableChangeMarkSource } from '../custom-table/table-change-mark';

/** A source that is loaded when the first table is watched, and not before. */
export function createLazyTableChangeMarks(
  load: () => Promise<TableChangeMarkSource>,
): TableChangeMarkSource {
  return {
    watch(tableId, listener) {
      let stopped = false;
      let stop = () => {};
      load()
        .then((source) => {
          if (!stopped) stop = source.watch(tableId, listener);
        })
        .catch((error: unknown) => {
          console.warn('[sync] the Table Change Marks could not be loaded:', error);
        });
      return () => {
        stopped = true;
        stop();
      };
    },
  };
}
