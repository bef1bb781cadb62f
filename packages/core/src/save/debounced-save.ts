import { createStore, type StoreApi } from 'zustand/vanilla';
import { UNSAVED_BOX_QUESTION } from '../settings/settings-words';
import { systemTimers, type Timers } from '../time/timers';
import { pageUnsavedWork } from '../web/leave/page-unsaved-work';
import type { UnsavedWorkList } from '../workspace/unsaved-work';

export type SaveState = 'idle' | 'saving' | 'saved' | 'error';

export interface DebouncedSaveOptions<Fields extends object> {
  /** Stores one patch at the site; rejects when it was not stored. */
  send: SendPatch<Fields>;
  /** Asked before a send leaves; false holds the patch until the next queue or flush. */
  mayStart?: () => boolean;
  timers?: Timers;
  /** Where every leave learns of what was not stored yet. Null for a part of a box that answers for all its parts. */
  unsavedWork?: Pick<UnsavedWorkList, 'hold'> | null;
}

export type SendPatch<Fields extends object> = (patch: Partial<Fields>) => Promise<unknown>;

export interface DebouncedSave<Fields extends object> {
  /** How the last send stands. */
  store: StoreApi<{ state: SaveState }>;
  /** Lays `patch` over what waits and starts the pause anew, `delay` ms long. */
  queue(patch: Partial<Fields>, delay: number): void;
  /** Sends what waits now. Resolves once every send so far has ended, and never rejects. */
  flush(): Promise<void>;
  /** For an owner that goes: sends what waits, and gives up what is refused. */
  end(): Promise<void>;
}

/** Saves one thing as it is edited: one send at a time, in the order of the edits. */
export function createDebouncedSave<Fields extends object>({
  send,
  mayStart = () => true,
  timers = systemTimers,
  unsavedWork = pageUnsavedWork,
}: DebouncedSaveOptions<Fields>): DebouncedSave<Fields> {
  const store = createStore(() => ({ state: 'idle' as SaveState }));
  const inLine: { patch: Partial<Fields> }[] = [];
  let waiting: Partial<Fields> = {};
  let stopPause = () => {};
  let line = Promise.resolve();
  let isSending = false;
  let release: (() => void) | null = null;

  const isUnsent = () => isSending || inLine.length > 0 || Object.keys(waiting).length > 0;

  function holdLeaves(): void {
    if (isUnsent()) {
      release ??=
        unsavedWork?.hold({
          // A move leaves the sends to go on, unless the last one was refused.
          questionBefore: (leave) =>
            typeof leave === 'string' || store.getState().state === 'error' ? UNSAVED_BOX_QUESTION : null,
          store: flush,
          forget() {
            stopPause();
            waiting = {};
          },
        }) ?? null;
    } else {
      release?.();
      release = null;
    }
  }

  async function sendNext() {
    const { patch } = inLine.shift()!;
    isSending = true;
    store.setState({ state: 'saving' });
    try {
      await send(patch);
      store.setState({ state: 'saved' });
    } catch {
      // The failed patch joins the next send, below its newer values. If it joined `waiting` while another send
      // is in line, its old values would be stored after the newer ones.
      const next = inLine[0];
      if (next) next.patch = { ...patch, ...next.patch };
      else waiting = { ...patch, ...waiting };
      store.setState({ state: 'error' });
    }
    isSending = false;
    holdLeaves();
  }

  function flush() {
    stopPause();
    if (Object.keys(waiting).length > 0 && mayStart()) {
      inLine.push({ patch: waiting });
      waiting = {};
      line = line.then(sendNext);
    }
    return line;
  }

  return {
    store,
    queue(patch, delay) {
      waiting = { ...waiting, ...patch };
      stopPause();
      stopPause = timers.after(delay, () => void flush());
      holdLeaves();
    },
    flush,
    async end() {
      await flush();
      waiting = {};
      holdLeaves();
    },
  };
}
