import type { RestoreAnswer, WholeHistoryRecord } from '@velmora/core/history/history-record';
import { restoreOutcome, type RestoreOutcome } from '@velmora/core/history/history-rules';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { HistoryStore } from './history-store';

/** `skipped` and `nothingToDo` describe the last successful restore. */
export interface HistoryRestoreState extends RestoreOutcome {
  asking: boolean;
  /** Shown below the question. */
  note: string | null;
  restoring: boolean;
  choose(id: string): Promise<void>;
  /**
   * Asks first if unsaved changes would be lost or if there is a note. Otherwise it restores at once, because a restore
   * can itself be undone.
   */
  pressRestore(dirty: boolean, note?: string | null): Promise<void>;
  answerAsking(yes: boolean): Promise<void>;
  /** Waits for a running restore, so that the screen behind the dialog is updated. */
  requestClose(): void;
}

export interface RestoreCallbacks {
  onRestored?: (answer: RestoreAnswer, record: WholeHistoryRecord) => void;
  onClose: () => void;
}

const NO_OUTCOME: RestoreOutcome = { skipped: [], nothingToDo: false };

export function createHistoryRestoreStore({
  history,
  onRestored,
  onClose,
}: RestoreCallbacks & { history: HistoryStore }): StoreApi<HistoryRestoreState> {
  /**
   * The record that was shown when the button was pressed. If another one was still being read, it may appear behind
   * the question.
   */
  let askedAbout: WholeHistoryRecord | null = null;
  let closeWaits = false;

  return createStore<HistoryRestoreState>((set, get) => {
    async function restore(record: WholeHistoryRecord | null) {
      if (!record) return;
      set({ ...NO_OUTCOME, restoring: true });
      const answer = await history.getState().restore(record.id);
      set({ restoring: false, ...(answer && restoreOutcome(answer)) });
      if (answer) onRestored?.(answer, record);
      const mayClose = closeWaits && answer?.skipped.length === 0;
      closeWaits = false;
      // Otherwise the person would not see why nothing was restored, or what was left out.
      if (mayClose) onClose();
    }

    return {
      ...NO_OUTCOME,
      asking: false,
      note: null,
      restoring: false,

      choose(id) {
        set(NO_OUTCOME);
        return history.getState().pick(id);
      },
      async pressRestore(dirty, note = null) {
        const { picked } = history.getState();
        const asking = dirty || note !== null;
        askedAbout = asking ? picked : null;
        set({ asking, note });
        if (!asking) await restore(picked);
      },
      async answerAsking(yes) {
        const record = askedAbout;
        askedAbout = null;
        set({ asking: false });
        if (yes) await restore(record);
      },
      requestClose() {
        if (get().restoring) closeWaits = true;
        else onClose();
      },
    };
  });
}

/** A store that uses the callbacks that were last passed to `follow`. */
export function followingRestoreStore(history: HistoryStore, first: RestoreCallbacks) {
  let latest = first;
  const store = createHistoryRestoreStore({
    history,
    onRestored: (answer, record) => latest.onRestored?.(answer, record),
    onClose: () => latest.onClose(),
  });
  return { store, follow: (next: RestoreCallbacks) => void (latest = next) };
}
