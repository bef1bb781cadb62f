/**
 * Makes the `client_key` of each row that the person creates in a list. After a failure the next try sends the same
 * key, so that the row is not created twice if only the response was lost. Once the list was read again, the person has
 * seen whether the row was created. The key is then forgotten, because the same action now means another row.
 */
export function createRetryKeys() {
  const failed = new Map<string, string>();

  return {
    /** `act` names what is created. */
    async send<Row>(act: string, request: (clientKey: string) => Promise<Row>): Promise<Row> {
      const key = failed.get(act) ?? crypto.randomUUID();
      try {
        const row = await request(key);
        failed.delete(act);
        return row;
      } catch (error) {
        failed.set(act, key);
        throw error;
      }
    },
    /** Call this when a read of the list begins, and the returned function when it has succeeded. */
    beginRead(): () => void {
      const before = [...failed];
      return () => {
        for (const [act, key] of before) if (failed.get(act) === key) failed.delete(act);
      };
    },
  };
}

export type RetryKeys = ReturnType<typeof createRetryKeys>;

interface SyncedList {
  /** The ids of the rows that are shown now. */
  ids(): string;
  subscribe(listener: () => void): () => void;
}

/**
 * Like `send`, for a list that is synced instead of read. The key is forgotten as soon as the list shows other rows.
 */
export async function sendUntilShown<Row>(
  keys: RetryKeys,
  act: string,
  { ids, subscribe }: SyncedList,
  request: (clientKey: string) => Promise<Row>,
): Promise<Row> {
  const before = ids();
  try {
    return await keys.send(act, request);
  } catch (error) {
    const endKey = keys.beginRead();
    const look = () => {
      if (ids() === before) return;
      stop();
      endKey();
    };
    const stop = subscribe(look);
    look();
    throw error;
  }
}
