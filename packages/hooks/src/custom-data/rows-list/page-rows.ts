import { createStore, type StoreApi } from 'zustand/vanilla';
import type { UnsavedRows } from '../unsaved-rows/unsaved-rows';
import type { ReadOutcome, RowBatchesState } from './row-batches';
import type { RowsSource } from './rows-source';

export interface PageRowsState extends RowBatchesState {
  /** The error message of the newest read that the person requested. Empty if it has not failed. */
  readFailed: string;
  /** Whether the rows are in Row Groups. The list then contains the rows of all groups, one group after another. */
  isGrouped: boolean;
}

export interface PageRowsParts {
  unsaved: Pick<UnsavedRows, 'watch'>;
  plain: RowsSource;
  grouped: RowsSource;
  /** Whether the next read returns Row Groups. */
  drawsGroups(): boolean;
  /** Called when the rows of the last request are shown. `isSeen` is true if the person requested the read. */
  onAnswered(isSeen: boolean): void;
  /** Called when a read that the person requested has failed. Returns whether the shown rows must be removed. */
  onFailed(): boolean;
  failureLine(error: unknown): string;
  /** Returns the values that the store shows in place of those of the list. */
  shown?(state: PageRowsState, hasRead: boolean): Partial<PageRowsState>;
}

/** The rows on the screen. Each read from the start decides whether they are one list or in groups. */
export interface PageRows {
  store: StoreApi<PageRowsState>;
  source(): RowsSource;
  /** Reads the rows from the start with the current filters and order. Never rejects. */
  load(): Promise<void>;
  /**
   * Reads the same number of rows again in the background. If the first read is still running, it is sent again, because
   * its response may be out of date.
   */
  rereadLoaded(): Promise<ReadOutcome['kind']>;
  readNext(): Promise<void>;
  /** Repeats a failed read. */
  retry(): Promise<void>;
  /** Whether the rows were ever requested. */
  hasRead(): boolean;
  /** Reads the rows if they must now be shown in the other way, for example after the connection was lost. */
  readIfGroupingChanged(): void;
  forget(): void;
}

export function createPageRows(parts: PageRowsParts): PageRows {
  const {
    unsaved,
    plain,
    grouped,
    drawsGroups,
    onAnswered,
    onFailed,
    failureLine,
    shown = () => ({}),
  } = parts;
  let source = plain;
  let hasRead = false;
  const stateNow = (readFailed: string): PageRowsState => {
    const state = { ...source.list.getState(), readFailed, isGrouped: source === grouped };
    return { ...state, ...shown(state, hasRead) };
  };
  const store = createStore<PageRowsState>(() => stateNow(''));
  const show = (readFailed = store.getState().readFailed) => store.setState(stateNow(readFailed));
  for (const each of [plain, grouped]) {
    each.list.subscribe(() => {
      if (each === source) show();
    });
  }
  const nextSource = () => (drawsGroups() ? grouped : plain);

  const load = async () => {
    hasRead = true;
    if (source !== nextSource()) {
      source = nextSource();
      // The other list may still contain rows from an earlier read with other filters or another order.
      source.forget();
      show();
    }
    const read = source;
    const mayBeOutdated = unsaved.watch();
    const outcome = await read.read();
    if (outcome.kind === 'overtaken' || read !== source) return;
    if (outcome.kind === 'failed' && onFailed()) read.forget();
    show(outcome.kind === 'failed' ? failureLine(outcome.error) : '');
    if (outcome.kind !== 'answered') return;
    onAnswered(true);
    // The person is waiting, so the rows are shown all the same, and read once more.
    if (mayBeOutdated()) void rereadLoaded();
  };

  const rereadLoaded = async (): Promise<ReadOutcome['kind']> => {
    if (!hasRead) return 'overtaken';
    if (source !== nextSource() || source.list.getState().loadingFirst) {
      // This replaces a read for which the person may be waiting, so it must not be a background read.
      await load();
      return store.getState().readFailed === '' ? 'answered' : 'failed';
    }
    const read = source;
    const mayBeOutdated = unsaved.watch();
    const outcome = await read.read({ quiet: true, asManyAsNow: true });
    if (read !== source) return 'overtaken';
    if (outcome.kind !== 'answered') return outcome.kind;
    show('');
    onAnswered(false);
    return mayBeOutdated() ? rereadLoaded() : 'answered';
  };

  return {
    store,
    source: () => source,
    load,
    rereadLoaded,
    readNext: () => source.readNext(),
    retry: () => (store.getState().readFailed ? load() : source.retry()),
    hasRead: () => hasRead,
    readIfGroupingChanged() {
      if (hasRead && source !== nextSource()) void load();
    },
    forget() {
      plain.forget();
      grouped.forget();
      show('');
    },
  };
}
