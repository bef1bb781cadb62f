import { parsePageTime } from '@velmora/core/document/page-time';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { SYNC_WAIT_MS } from '../tree/when-synced';

export interface SyncedSwitchParts {
  initial: boolean;
  shown(): boolean;
  show(value: boolean): void;
  patchRow(value: boolean): void;
  /** Returns the time at which the row was changed by the save. */
  save(value: boolean): Promise<string | null>;
  onFailed(error: unknown): void;
  timers?: Pick<Timers, 'after'>;
}

/** A value and its time in whole seconds, because the site stores no fractions. */
interface Timed {
  value: boolean;
  at: number;
}

/** The value for a missing time. It is earlier than all others. */
const NO_TIME = -Infinity;

/**
 * A switch that changes at once, and then shows the value of the site. That value comes from the responses to several
 * saves and from synced rows, in any order. Rows are only used when the last save has its response.
 */
export function createSyncedSwitch(parts: SyncedSwitchParts) {
  const { timers = systemTimers } = parts;
  let current: Timed = { value: parts.initial, at: NO_TIME };
  /** Whether `current` comes from the response to a save that contained a time. */
  let isFromSave = false;
  let runningSaves = 0;
  /**
   * A synced row that may be older than a save. Whether it is used is decided when all saves have ended, or after a
   * short wait.
   */
  let undecided: Timed | null = null;
  let cancelWait: (() => void) | null = null;
  /** The last row that was written or read here, so that our own change is not taken for one from the site. */
  let lastRow: Timed = { value: parts.initial, at: NO_TIME };

  async function change(value: boolean): Promise<void> {
    stopWait();
    parts.show(value);
    patchRow(value);
    runningSaves += 1;
    try {
      const at = secondsOf(await parts.save(value));
      current = { value, at };
      isFromSave = at !== NO_TIME;
      if (!isFromSave) undecided = null;
    } catch (error) {
      parts.onFailed(error);
    }
    runningSaves -= 1;
    if (runningSaves === 0) settle();
  }

  function followRow(value: boolean, updatedAt: string | null): void {
    const row = { value, at: secondsOf(updatedAt) };
    if (row.value === lastRow.value && row.at === lastRow.at) return;
    lastRow = row;
    if (runningSaves === 0) {
      applyUnlessOlder(row);
      showCurrent();
    } else if (row.at >= current.at && row.at >= (undecided?.at ?? NO_TIME)) undecided = row;
  }

  function settle(): void {
    const row = undecided;
    undecided = null;
    if (row) applyUnlessOlder(row);
    if (showCurrent() && !cancelWait) patchRow(current.value);
  }

  /** Uses a synced row, unless the last save is newer. */
  function applyUnlessOlder(row: Timed): void {
    if (!isFromSave || row.at > current.at) return apply(row);
    if (row.at < current.at) return;
    if (row.value === current.value) return apply(row);
    // The row may be from just before or just after our save. If it is from before, the row of the save will follow.
    undecided = row;
    cancelWait ??= timers.after(SYNC_WAIT_MS, () => {
      cancelWait = null;
      if (undecided) apply(undecided);
      showCurrent();
    });
  }

  function apply(row: Timed): void {
    stopWait();
    current = row;
    isFromSave = false;
    undecided = null;
  }

  /** Returns whether the shown value has changed. */
  function showCurrent(): boolean {
    const differs = parts.shown() !== current.value;
    if (differs) parts.show(current.value);
    return differs;
  }

  function patchRow(value: boolean): void {
    lastRow = { ...lastRow, value };
    parts.patchRow(value);
  }

  function stopWait(): void {
    cancelWait?.();
    cancelWait = null;
  }

  return { change, followRow };
}

const secondsOf = (time: string | null) => Math.floor((parsePageTime(time) ?? NO_TIME) / 1000);
