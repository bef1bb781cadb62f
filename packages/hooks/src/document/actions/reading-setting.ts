import { parsePageTime } from '@velmora/core/document/page-time';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { SYNC_WAIT_MS } from '../tree/when-synced';

export interface ReadingSettingParts {
  initial: boolean;
  shown(): boolean;
  show(value: boolean): void;
  patchRow(value: boolean): void;
  /** Returns the row's update time after the save. */
  save(value: boolean): Promise<string | null>;
  onFailed(error: unknown): void;
  timers?: Pick<Timers, 'after'>;
}

/** A value with its time in whole seconds, which is all that the site keeps. */
interface Timed {
  value: boolean;
  at: number;
}

/** A missing time is earlier than every other. */
const NO_TIME = -Infinity;

/**
 * A switch that flips at once and then settles on what the site holds. Two sources tell that, in any order: the
 * responses to overlapping saves, and the rows that the sync brings. Rows wait until the last save has its response.
 */
export function createReadingSetting(parts: ReadingSettingParts) {
  const { timers = systemTimers } = parts;
  let held: Timed = { value: parts.initial, at: NO_TIME };
  /** `held` comes from a save's response that carried a time. */
  let heldByAnswer = false;
  /** The number of the newest save that has succeeded. */
  let heldBySave = 0;
  const saves = { sent: 0, out: 0 };
  let later: Timed | null = null;
  let cancelWait: (() => void) | null = null;
  /** The row as last written or read here, so that our own patch is not taken for news. */
  let lastRow: Timed = { value: parts.initial, at: NO_TIME };

  async function change(value: boolean): Promise<void> {
    stopWait();
    parts.show(value);
    patchRow(value);
    const number = ++saves.sent;
    saves.out += 1;
    try {
      const at = secondsOf(await parts.save(value));
      if (number > heldBySave) {
        heldBySave = number;
        held = { value, at };
        heldByAnswer = at !== NO_TIME;
        if (!heldByAnswer) later = null;
      }
    } catch (error) {
      parts.onFailed(error);
    }
    saves.out -= 1;
    if (saves.out === 0) settle();
  }

  function followRow(value: boolean, updatedAt: string | null): void {
    const row = { value, at: secondsOf(updatedAt) };
    if (row.value === lastRow.value && row.at === lastRow.at) return;
    lastRow = row;
    if (saves.out === 0) {
      weigh(row);
      showHeld();
    } else if (row.at >= held.at && row.at >= (later?.at ?? NO_TIME)) later = row;
  }

  function settle(): void {
    const row = later;
    later = null;
    if (row) weigh(row);
    if (showHeld() && !cancelWait) patchRow(held.value);
  }

  function weigh(row: Timed): void {
    if (!heldByAnswer || row.at > held.at) return take(row);
    if (row.at < held.at) return;
    if (row.value === held.value) return take(row);
    // The row may be from just before our save or just after it. If before, the save's own row will follow.
    later = row;
    cancelWait ??= timers.after(SYNC_WAIT_MS, () => {
      cancelWait = null;
      if (later) take(later);
      showHeld();
    });
  }

  function take(row: Timed): void {
    stopWait();
    held = row;
    heldByAnswer = false;
    later = null;
  }

  /** Returns whether the switch showed the other value. */
  function showHeld(): boolean {
    const differs = parts.shown() !== held.value;
    if (differs) parts.show(held.value);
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
