import type { QueryKey } from '@tanstack/react-query';
import { lateFailureLine } from '@velmora/core/ai-agent/settings/lists/list-words';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useState } from 'react';
import { createStore, useStore, type StoreApi } from 'zustand';
import { useErrorUntilRead } from '../http/reread-if-unsure';
import { useIsMounted } from './use-is-mounted';

type RowId = string | number;

export interface RowActsState<Row> {
  /** The rows with a running action. */
  busyIds: ReadonlySet<RowId>;
  /** The error message of the list, or an empty text. */
  error: string;
  /** The failure behind `error`, and when its action began. */
  failed: { error: unknown; submittedAt: number };
  /** The row for which a question is open. */
  asking: Row | null;
}

export interface RowActs<Row> {
  store: StoreApi<RowActsState<Row>>;
  ask(row: Row): void;
  dismiss(): void;
  /** Marks the row as busy until the action has ended. The caller handles its result. */
  whileBusy<Result>(id: RowId, act: () => Promise<Result>): Promise<Result>;
  /** Runs an action and returns whether it succeeded. Otherwise the list shows `failure`. */
  run(row: Row, act: (row: Row) => Promise<unknown>, failure: string): Promise<boolean>;
  /** Closes the question and runs the action for its row. */
  runAsked(act: (row: Row) => Promise<unknown>, failure: string): Promise<boolean>;
}

/**
 * The actions of a list's rows. Several can run at the same time, even for the same row, unless the caller checks
 * `busyIds`.
 */
export function createRowActs<Row extends { id: RowId }>(
  /** Reports a failure elsewhere and returns true if the list is no longer on the screen. */
  reportsAfterLeave: (row: Row, failure: string, reason: string) => boolean = () => false,
): RowActs<Row> {
  const store = createStore<RowActsState<Row>>(() => ({
    busyIds: new Set(),
    error: '',
    failed: { error: null, submittedAt: 0 },
    asking: null,
  }));
  const dismiss = () => store.setState({ asking: null });

  const acts: RowId[] = [];
  const showBusy = () => store.setState({ busyIds: new Set(acts) });

  async function whileBusy<Result>(id: RowId, act: () => Promise<Result>): Promise<Result> {
    acts.push(id);
    showBusy();
    try {
      return await act();
    } finally {
      // Removes only one entry, because another action of the same row may still be running.
      acts.splice(acts.indexOf(id), 1);
      showBusy();
    }
  }

  async function run(row: Row, act: (row: Row) => Promise<unknown>, failure: string): Promise<boolean> {
    store.setState({ error: '' });
    const submittedAt = Date.now();
    try {
      await whileBusy(row.id, () => act(row));
      return true;
    } catch (error) {
      const reason = errorMessage(error, failure);
      if (!reportsAfterLeave(row, failure, reason))
        store.setState({ error: reason, failed: { error, submittedAt } });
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
      return run(row, act, failure);
    },
  };
}

/**
 * The row actions of one mounted list, whose rows are cached under `listKey`. `nameOf` is for a failure that comes after the
 * person has left the list.
 */
export function useRowActs<Row extends { id: RowId }>(listKey: QueryKey, nameOf: (row: Row) => string) {
  const isMounted = useIsMounted();
  const [acts] = useState(() =>
    createRowActs<Row>((row, failure, reason) => {
      if (isMounted()) return false;
      pageUnsavedWork.offerTypedText('', lateFailureLine(nameOf(row), failure, reason));
      return true;
    }),
  );
  const { failed, error, ...state } = useStore(acts.store);
  const isTold = useErrorUntilRead(failed, listKey) !== null;
  return { acts, ...state, error: isTold ? error : '' };
}
