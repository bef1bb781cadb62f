import { errorMessage } from '@velmora/core/http/failure-lines';
import { createStore, type StoreApi } from 'zustand/vanilla';

export type RowId = string | number;

export interface RowActsState<Row> {
  /** The rows whose act is under way. */
  busyIds: ReadonlySet<RowId>;
  /** The list's one failure line, or empty. */
  error: string;
  /** The row whose act waits for the answer to a question. */
  asking: Row | null;
}

export interface RowActs<Row> {
  store: StoreApi<RowActsState<Row>>;
  ask(row: Row): void;
  dismiss(): void;
  /** Marks the row as busy until the act has ended, whoever tells its outcome. */
  whileBusy<Result>(id: RowId, act: () => Promise<Result>): Promise<Result>;
  /** Answers whether the act succeeded; `failure` is the list's own line for one that did not. */
  run(row: Row, act: () => Promise<unknown>, failure: string): Promise<boolean>;
  /** Closes the question and runs the act on its row. */
  runAsked(act: (row: Row) => Promise<unknown>, failure: string): Promise<boolean>;
}

/** The acts of a list whose rows each run one at a time. Acts on different rows may overlap. */
export function createRowActs<Row>(idOf: (row: Row) => RowId): RowActs<Row> {
  const store = createStore<RowActsState<Row>>(() => ({ busyIds: new Set(), error: '', asking: null }));
  const dismiss = () => store.setState({ asking: null });

  const acts: RowId[] = [];
  const showBusy = () => store.setState({ busyIds: new Set(acts) });

  async function whileBusy<Result>(id: RowId, act: () => Promise<Result>): Promise<Result> {
    acts.push(id);
    showBusy();
    try {
      return await act();
    } finally {
      // Another act of the same row may still be under way.
      acts.splice(acts.indexOf(id), 1);
      showBusy();
    }
  }

  async function run(row: Row, act: () => Promise<unknown>, failure: string): Promise<boolean> {
    store.setState({ error: '' });
    try {
      await whileBusy(idOf(row), act);
      return true;
    } catch (error) {
      store.setState({ error: errorMessage(error, failure) });
      return false;
    }
  }

  return {
    store,
    ask: (row) => store.setState({ asking: row }),
    dismiss,
    whileBusy,
    run,
    async runAsked(act, failure) {
      const row = store.getState().asking;
      if (row === null) return false;
      dismiss();
      return run(row, () => act(row), failure);
    },
  };
}
