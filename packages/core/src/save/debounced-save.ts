import { createStore, type StoreApi } from 'zustand/vanilla';
import { systemTimers, type Timers } from '../time/timers';

export type SaveState = 'idle' | 'saving' | 'saved' | 'error';

export interface DebouncedSaveOptions<Fields extends object> {
  /** Stores one patch at the site; rejects when it was not stored. */
  send: SendPatch<Fields>;
  /** Asked before a send leaves; false holds the patch until the next queue or flush. */
  mayStart?: () => boolean;
  timers?: Timers;
}

export type SendPatch<Fields extends object> = (patch: Partial<Fields>) => Promise<unknown>;

export interface DebouncedSave<Fields extends object> {
  /** How the last send stands. */
  store: StoreApi<{ state: SaveState }>;
  /** Lays `patch` over what waits and starts the pause anew, `delay` ms long. */
  queue(patch: Partial<Fields>, delay: number): void;
  /** Sends what waits now. Resolves once every send so far has ended, and never rejects. */
  flush(): Promise<void>;
  /** The next send that leaves uses `next`. */
  setSend(next: SendPatch<Fields>): void;
}

/** Saves one thing as it is edited: one send at a time, in the order of the edits. */
export function createDebouncedSave<Fields extends object>({
  send,
  mayStart = () => true,
  timers = systemTimers,
}: DebouncedSaveOptions<Fields>): DebouncedSave<Fields> {
  const store = createStore(() => ({ state: 'idle' as SaveState }));
  const inLine: { patch: Partial<Fields> }[] = [];
  let waiting: Partial<Fields> = {};
  let stopPause = () => {};
  let line = Promise.resolve();

  async function sendNext() {
    const { patch } = inLine.shift()!;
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
    },
    flush,
    setSend(next) {
      send = next;
    },
  };
}
