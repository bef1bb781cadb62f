import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

export type StreamSource = Pick<WorkspaceDatabase, 'syncStream'>;

export interface StreamSubscription {
  waitForFirstSync(): Promise<void>;
  unsubscribe(): void;
}

/** Waits for all of the subscriptions. If one is refused, the others are let go and its failure is thrown. */
export async function allOrNoSubscriptions(
  asked: Promise<StreamSubscription>[],
): Promise<StreamSubscription[]> {
  const outcomes = await Promise.allSettled(asked);
  const subscriptions = outcomes.flatMap((outcome) =>
    outcome.status === 'fulfilled' ? [outcome.value] : [],
  );
  const refusal = outcomes.find((outcome) => outcome.status === 'rejected');
  if (!refusal) return subscriptions;
  for (const subscription of subscriptions) subscription.unsubscribe();
  throw refusal.reason;
}

export function asOneSubscription(subscriptions: readonly StreamSubscription[]): StreamSubscription {
  return {
    async waitForFirstSync() {
      await Promise.all(subscriptions.map((subscription) => subscription.waitForFirstSync()));
    },
    unsubscribe() {
      for (const subscription of subscriptions) subscription.unsubscribe();
    },
  };
}
