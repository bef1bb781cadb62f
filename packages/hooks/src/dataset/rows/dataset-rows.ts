import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { RowBatchesState } from '../../custom-data/rows-list/row-batches';
import type { RowsSource } from './rows-source';

export interface DatasetRowsState extends RowBatchesState {
  /** The newest read that the person asked for failed. */
  readFailed: boolean;
  /** The rows stand in Row Groups, and the list holds those of all groups one after the other. */
  isGrouped: boolean;
}

export interface DatasetRowsParts {
  plain: RowsSource;
  grouped: RowsSource;
  /** Whether the next read brings Row Groups. */
  drawsGroups(): boolean;
  tableId(): string | null;

  /** The rows in hand are those of the question that was asked last. `isSeen` for a read that the person asked for. */
  onAnswered(isSeen: boolean): void;
  /** A read that the person asked for failed. Returns whether the rows in hand have to go. */
  onFailed(): boolean;
  /** A row of the shown table has changed here. */
  onChanged(): void;
  onTakenOff(rowId: string): void;
  onBorn(rowId: string): void;
}

/** The rows on screen. */
export interface DatasetRows {
  store: StoreApi<DatasetRowsState>;
  /** Reads the rows from the start, as the page asks for them now. Never rejects. */
  load(): Promise<void>;
  readNext(): Promise<void>;
  /** Reads again what failed. */
  retry(): Promise<void>;
  /**
   * Reads the rows again without a word, as many as are in hand. Resolves with whether the site answered: not while a
   * save is on its way, after which the rows are read by themselves.
   */
  rereadHeld(): Promise<boolean>;
  /** Sends a save of a row. No quiet read brings back what stood there before it. */
  sending<Result>(save: () => Promise<Result>): Promise<Result>;
  change: {
    replace(fresh: CustomDataRow): void;
    born(fresh: CustomDataRow): void;
    /** Rejects when the site refuses the step, and leaves the row where it stands. */
    takeOff(rowId: string, step: (rowId: string) => Promise<unknown>): Promise<void>;
  };
  forget(): void;
  forgetCount(): void;
}

/** Holds the rows as one list or in groups. Each read from the start decides which of the two is shown. */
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
  /** The other one may still hold rows that were read earlier, with other filters or in another order. */
  const turnToNextSource = () => {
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
    turnToNextSource();
    const read = source;
    const outcome = await read.read();
    if (outcome.kind === 'overtaken' || read !== source) return;
    if (outcome.kind === 'failed' && parts.onFailed()) read.forget();
    setReadFailed(outcome.kind === 'failed');
    if (outcome.kind === 'answered') parts.onAnswered(true);
  };

  const reread = async (): Promise<boolean> => {
    if (tableId() === null) return false;
    if (source !== nextSource() || source.list.getState().loadingFirst) {
      // This replaces a read that the person may be waiting for, so it must not be a quiet one.
      await load();
      return !store.getState().readFailed;
    }
    const read = source;
    const outcome = await read.read({ quiet: true, held: true });
    if (outcome.kind !== 'answered' || read !== source) return false;
    setReadFailed(false);
    parts.onAnswered(false);
    return true;
  };

  let savesOut = 0;
  let rereadsOut = 0;
  let owesReread = false;

  const rereadHeld = async () => {
    if (savesOut > 0) {
      owesReread = true;
      return false;
    }
    rereadsOut++;
    try {
      return await reread();
    } finally {
      rereadsOut--;
      readWhatIsOwed();
    }
  };
  const readWhatIsOwed = () => {
    if (!owesReread || savesOut > 0 || rereadsOut > 0) return;
    owesReread = false;
    void rereadHeld();
  };

  const isShownHere = ({ custom_table_id: rowTable }: CustomDataRow) => rowTable === tableId();
  const tellOfChange = (row: CustomDataRow) => {
    if (isShownHere(row)) parts.onChanged();
  };
  const inHand = (rowId: string) => store.getState().rows.find(({ id }) => id === rowId);

  return {
    store,
    load,
    readNext: () => source.readNext(),
    retry: () => (store.getState().readFailed ? load() : source.retry()),
    rereadHeld,

    async sending(save) {
      // The reread under way may answer with the value from before this save.
      if (rereadsOut > 0) owesReread = true;
      savesOut++;
      try {
        return await save();
      } finally {
        savesOut--;
        readWhatIsOwed();
      }
    },

    change: {
      replace(fresh) {
        const held = inHand(fresh.id);
        // A save may answer when another view is shown.
        if (!held && !isShownHere(fresh)) return;
        source.replace(fresh);
        tellOfChange(held ?? fresh);
      },
      born(fresh) {
        const isNew = !inHand(fresh.id);
        source.born(fresh);
        if (isNew) parts.onBorn(fresh.id);
        tellOfChange(fresh);
      },
      async takeOff(rowId, step) {
        const row = inHand(rowId);
        await source.takeOff(rowId, () => step(rowId));
        parts.onTakenOff(rowId);
        if (row) tellOfChange(row);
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
