import type { WorkspaceDatabase } from './local-workspace-store';
import { createOneReadAtATime, type OneReadAtATime } from '@velmora/core/async/one-read-at-a-time';

export interface ReadAtEachChange<Answer> {
  tables: string[];
  read(): Promise<Answer>;
  tell(answer: Answer): void;
  /** Logged if a read fails. The next change reads again. */
  errorText: string;
  onFailure?(): void;
}

/** Reads and reports the result after each change of the tables, and whenever it is asked to. */
export function readAtEachChange<Answer>(
  database: WorkspaceDatabase,
  { tables, read, tell, errorText, onFailure }: ReadAtEachChange<Answer>,
): OneReadAtATime {
  const reads = createOneReadAtATime(async (isStopped) => {
    try {
      const answer = await read();
      if (!isStopped()) tell(answer);
    } catch (error) {
      console.warn(errorText, error);
      if (!isStopped()) onFailure?.();
    }
  });
  const stopChanges = database.onChange({ onChange: reads.ask }, { tables, throttleMs: 50 });
  return {
    ask: reads.ask,
    stop() {
      reads.stop();
      stopChanges();
    },
  };
}
