import { systemTimers, type Timers } from '@velmora/core/time/timers';
import type { WorkspaceDatabase } from '../local-workspace-store/local-workspace-store';

const FIRST_WAIT_MS = 1000;
const LONGEST_WAIT_MS = 60_000;

/**
 * Calls back after each change of any of the tables, even if another window has caused it. If the watch cannot be
 * started, it is tried again after a wait that doubles each time. Returns the function that ends it.
 */
export function watchLocalChatTables(
  database: Pick<WorkspaceDatabase, 'onChange'>,
  { tables, onChange }: { tables: readonly string[]; onChange(): void },
  timers: Pick<Timers, 'after'> = systemTimers,
): () => void {
  let stop = () => {};
  let stopped = false;

  const watch = (waitMs: number) => {
    try {
      stop = database.onChange(
        {
          onChange: () => {
            if (!stopped) onChange();
          },
        },
        { tables: [...tables], throttleMs: 50 },
      );
    } catch (error) {
      console.warn('[sync] the chat tables could not be watched:', error);
      stop = timers.after(waitMs, () => watch(Math.min(waitMs * 2, LONGEST_WAIT_MS)));
    }
  };
  watch(FIRST_WAIT_MS);

  return () => {
    stopped = true;
    stop();
  };
}
