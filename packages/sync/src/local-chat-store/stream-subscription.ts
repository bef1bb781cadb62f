import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

export type StreamSource = Pick<WorkspaceDatabase, 'syncStream'>;

export interface StreamSubscription {
  waitForFirstSync(): Promise<void>;
  unsubscribe(): void;
}

export interface StreamHold {
  /** How long the rows stay on the device, and keep syncing, after the subscription was let go. */
  ttl: number;
  /** 1 comes first, ahead of whatever else the device still lacks. */
  priority?: 1 | 2 | 3;
}

/** For what a person looks at. Whoever comes back within the hour finds all of it. */
export const WHILE_OPEN: StreamHold = { ttl: 60 * 60, priority: 1 };

/** Subscribes streams as one. If one is refused, the others are let go and its failure is thrown. */
export async function subscribeStreams(
  database: StreamSource,
  names: readonly string[],
  parameters: Record<string, string>,
  hold: StreamHold,
): Promise<StreamSubscription> {
  const outcomes = await Promise.allSettled(
    names.map((name) => database.syncStream(name, parameters).subscribe(hold)),
  );
  const subscriptions = outcomes.flatMap((outcome) =>
    outcome.status === 'fulfilled' ? [outcome.value] : [],
  );
  const unsubscribe = () => subscriptions.forEach((subscription) => subscription.unsubscribe());
  const refusal = outcomes.find((outcome) => outcome.status === 'rejected');
  if (refusal) {
    unsubscribe();
    throw refusal.reason;
  }
  return {
    async waitForFirstSync() {
      await Promise.all(subscriptions.map((subscription) => subscription.waitForFirstSync()));
    },
    unsubscribe,
  };
}
