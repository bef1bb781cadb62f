import {
  bulkProgressShape,
  type BulkProgressMessage,
} from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { SUBSCRIBED_EVENT, type CollabSocket } from '@velmora/core/web/collab/collab-socket';
import { personalChannelName } from '@velmora/core/workspace/personal-channel';
import { useEffect } from 'react';
import * as v from 'valibot';
import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { useLatest } from '../../shared/use-latest';

export type BulkProgress = Pick<BulkProgressMessage, 'id' | 'dataset_view_id' | 'done' | 'total'>;

/** The result of a Bulk Change. */
export interface BulkReport {
  id: string;
  dataset_view_id: string;
  title: string;
  body: string;
  /** Whether the change stopped before its end. */
  failed: boolean;
}

export interface BulkProgressState {
  /** The running Bulk Changes. */
  list: readonly BulkProgress[];
  /** Every Bulk Change of which this page has heard, also those that have ended. */
  seen: readonly Pick<BulkProgress, 'id' | 'dataset_view_id'>[];
  /** The results that were not shown yet. */
  reports: readonly BulkReport[];
  /** Called with each event on the person's own channel. */
  onEvent(message: BulkProgressMessage): void;
  /** Called when the channel of the table reports the end, because the event on the person's channel may be missing. */
  finished(id: string): void;
  /**
   * Must be called when another view is shown, because the channel of its table does not report the end of these
   * changes.
   */
  forget(): void;
  dismiss(id: string): void;
}

export type BulkProgressStore = StoreApi<BulkProgressState>;

export const createBulkProgressStore = (): BulkProgressStore =>
  createStore<BulkProgressState>((set, get) => {
    /** Events may arrive in the wrong order, and the end is reported on two channels. */
    const ended = new Set<string>();
    const reported = new Set<string>();

    return {
      list: [],
      seen: [],
      reports: [],
      onEvent({ report, ...progress }) {
        const { id, dataset_view_id } = progress;
        if (!get().seen.some((each) => each.id === id))
          set(({ seen }) => ({ seen: [...seen, { id, dataset_view_id }] }));
        if (report) get().finished(id);
        else if (!ended.has(id))
          set(({ list }) => ({ list: [...list.filter((each) => each.id !== id), progress] }));
        if (!report || reported.has(id)) return;
        reported.add(id);
        const { title, body, failed = false } = report;
        set(({ reports }) => ({ reports: [...reports, { id, dataset_view_id, title, body, failed }] }));
      },
      finished(id) {
        ended.add(id);
        const { list } = get();
        if (list.some((each) => each.id === id)) set({ list: list.filter((each) => each.id !== id) });
      },
      forget: () => set({ list: [] }),
      dismiss: (id) => set(({ reports }) => ({ reports: reports.filter((each) => each.id !== id) })),
    };
  });

/** Returns the running Bulk Change of the view. */
export const useShownBulkProgress = (store: BulkProgressStore, viewId: string | null): BulkProgress | null =>
  useStore(store, ({ list }) => list.find(({ dataset_view_id }) => dataset_view_id === viewId) ?? null);

/** Shows the result of each Bulk Change of the view once. */
export function useBulkReportToast(
  store: BulkProgressStore,
  viewId: string | null,
  show: (report: BulkReport) => void,
): void {
  const report = useStore(store, ({ reports }) => reports.find((each) => each.dataset_view_id === viewId));
  const latest = useLatest(show);
  useEffect(() => {
    if (!report) return;
    store.getState().dismiss(report.id);
    latest.read()(report);
  }, [store, latest, report]);
}

/**
 * Listens to the events about the person's Bulk Changes. It never leaves the channel, because other parts of the page
 * use it too.
 */
export function useBulkProgressChannel(
  store: BulkProgressStore,
  socket: Pick<CollabSocket, 'join'> | null,
  personId: string,
): void {
  useEffect(() => {
    const channel = socket?.join(personalChannelName(personId));
    const onMessage = (body: unknown) => {
      const message = v.safeParse(bulkProgressShape, body);
      if (message.success) store.getState().onEvent(message.output);
    };
    // The end of a change may have been missed. If it is still running, its next event shows it again.
    const rejoined = () => store.getState().forget();
    channel?.listenToAll(onMessage).listen(SUBSCRIBED_EVENT, rejoined);
    return () => void channel?.stopListeningToAll(onMessage).stopListening(SUBSCRIBED_EVENT, rejoined);
  }, [store, socket, personId]);
}
