import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';
import type { SyncStreamName } from '../local-workspace-store/sync-streams';

export type StreamSource = Pick<WorkspaceDatabase, 'syncStream' | 'execute'>;

export interface StreamSubscription {
  waitForFirstSync(): Promise<void>;
  unsubscribe(): void;
}

export interface SubscriptionOptions {
  /** How many seconds the rows stay on the device, and are synced, after the subscription has ended. */
  ttl: number;
  /** 1 is the highest priority, and is synced before everything else that is missing. */
  priority?: 1 | 2 | 3;
}

/** For what a person is looking at. If they return within an hour, everything is still there. */
export const WHILE_OPEN: SubscriptionOptions = { ttl: 60 * 60, priority: 1 };

/** The client itself can only raise the priority of a subscription. */
const LET_OTHERS_WAIT = `
  UPDATE ps_stream_subscriptions SET local_priority = 2
  WHERE local_priority = 1 AND local_params <> json(?)`;

/** Subscribes several streams together. If one is refused, the others are unsubscribed and its error is thrown. */
export async function subscribeStreams(
  database: StreamSource,
  names: readonly SyncStreamName[],
  parameters: Record<string, string>,
  options: SubscriptionOptions,
): Promise<StreamSubscription> {
  // What the person has just opened would otherwise come after all of a long conversation that they opened before it.
  if (options.priority === 1) await database.execute(LET_OTHERS_WAIT, [JSON.stringify(parameters)]);
  const outcomes = await Promise.allSettled(
    names.map((name) => database.syncStream(name, parameters).subscribe(options)),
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
