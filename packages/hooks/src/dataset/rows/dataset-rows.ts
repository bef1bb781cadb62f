import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ReadOutcome, RowBatchesState } from '../../custom-data/rows-list/row-batches';
import type { RowsSource } from './rows-source';

export interface DatasetRowsState extends RowBatchesState {
  /** Whether the newest read that the person requested has failed. */
  readFailed: boolean;
  /** Whether the rows are in Row Groups. The list then contains the rows of all groups, one group after another. */
  isGrouped: boolean;
}

export interface DatasetRowsParts {
  plain: RowsSource;
  grouped: RowsSource;
  /** Whether the next read returns Row Groups. */
  drawsGroups(): boolean;
  tableId(): string | null;

  /** Called when the rows of the last request are shown. `isSeen` is true if the person requested the read. */
  onAnswered(isSeen: boolean): void;
  /** Called when a read that the person requested has failed. Returns whether the shown rows must be removed. */
  onFailed(): boolean;
  /** Called when a row of the shown table was changed here. */
  onChanged(): void;
  onTakenOff(rowId: string): void;
  onCreated(rowId: string): void;
}

/** The rows on the screen. */
export interface DatasetRows {
  store: StoreApi<DatasetRowsState>;
  /** Reads the rows from the start with the current filters and order. Never rejects. */
  load(): Promise<void>;
  readNext(): Promise<void>;
  /** Repeats a failed read. */
  retry(): Promise<void>;
  /** Reads the same number of rows again in the background. */
  rereadHeld(): Promise<ReadOutcome['kind']>;
  change: {
    replace(fresh: CustomDataRow): void;
    created(fresh: CustomDataRow): void;
    /** Rejects if the site refuses. The row then stays where it is. */
    takeOff(rowId: string, step: (rowId: string) => Promise<unknown>): Promise<void>;
  };
  forget(): void;
  forgetCount(): void;
}

/** The rows as one list or in groups. Each read from the start decides which of the two is shown. */
export function createDatasetRows(parts: DatasetRowsParts): DatasetRows {
  const { plain, grouped, drawsGroups, tableId } = parts;
  let source = plain;
  const store = createStore<DatasetRowsState>(() => ({
    ...plain.list.getState(),
    readFailed: false,
    isGrouped: false,
  }));

  const show = () => {
    const { tail, ...list } = source.list.getState();
    const { readFailed } = store.getState();
    store.setState({
      ...list,
      tail: readFailed && tail === 'ended' ? 'failed' : tail,
      isGrouped: source === grouped,
    });
  };
  for (const each of [plain, grouped]) {
    each.list.subscribe(() => {
      if (each === source) show();
    });
  }

  const nextSource = () => (drawsGroups() ? grouped : plain);
  /**
   * The other list may still contain rows from an earlier read with other filters or another order, so they are
   * removed.
   */
  const switchToNextSource = () => {
    if (source === nextSource()) return;
    source = nextSource();
    source.forget();
    show();
  };
  const setReadFailed = (readFailed: boolean) => {
    if (store.getState().readFailed === readFailed) return;
    store.setState({ readFailed });
    show();
  };

  const load = async () => {
    switchToNextSource();
    const read = source;
    const outcome = await read.read();
    if (outcome.kind === 'overtaken' || read !== source) return;
    if (outcome.kind === 'failed' && parts.onFailed()) read.forget();
    setReadFailed(outcome.kind === 'failed');
    if (outcome.kind === 'answered') parts.onAnswered(true);
  };

  const rereadHeld = async (): Promise<ReadOutcome['kind']> => {
    if (tableId() === null) return 'overtaken';
    if (source !== nextSource() || source.list.getState().loadingFirst) {
      // This replaces a read for which the person may be waiting, so it must not be a background read.
      await load();
      return store.getState().readFailed ? 'failed' : 'answered';
    }
    const read = source;
    const outcome = await read.read({ quiet: true, held: true });
    if (read !== source) return 'overtaken';
    if (outcome.kind !== 'answered') return outcome.kind;
    setReadFailed(false);
    parts.onAnswered(false);
    return 'answered';
  };

  const isShownHere = ({ custom_table_id: rowTable }: CustomDataRow) => rowTable === tableId();
  const reportChange = (row: CustomDataRow) => {
    if (isShownHere(row)) parts.onChanged();
  };
  const loadedRow = (rowId: string) => store.getState().rows.find(({ id }) => id === rowId);

  return {
    store,
    load,
    readNext: () => source.readNext(),
    retry: () => (store.getState().readFailed ? load() : source.retry()),
    rereadHeld,

    change: {
      replace(fresh) {
        const held = loadedRow(fresh.id);
        // When the response arrives, another view may be shown.
        if (!held && !isShownHere(fresh)) return;
        source.replace(fresh);
        reportChange(held ?? fresh);
      },
      created(fresh) {
        const isNew = !loadedRow(fresh.id);
        source.created(fresh);
        if (isNew) parts.onCreated(fresh.id);
        reportChange(fresh);
      },
      async takeOff(rowId, step) {
        const row = loadedRow(rowId);
        await source.takeOff(rowId, () => step(rowId));
        parts.onTakenOff(rowId);
        if (row) reportChange(row);
      },
    },

    forget() {
      plain.forget();
      grouped.forget();
      setReadFailed(false);
    },
    forgetCount: () => source.forgetCount(),
  };
}
