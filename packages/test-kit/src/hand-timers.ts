import type { Timers } from '@velmora/core/time/timers';

export interface HandTimers extends Timers {
  /** Moves the clock on by `ms`. All timers that are due run in order, and promises settle after each. */
  pass(ms: number): Promise<void>;
}

const stopped = (at: number) => () => at;

/** Timers whose clock moves only when the test calls `pass`, unless it is given a `clock` that runs by itself. */
export function createHandTimers(startAt = Date.UTC(2026, 6, 15, 2), clock = stopped(startAt)): HandTimers {
  let passed = 0;
  let order = 0;
  const now = () => clock() + passed;
  const turnTo = (at: number) => void (passed += Math.max(0, at - now()));
  const due = new Map<number, { at: number; again: number | null; work: () => void }>();

  const add = (ms: number, again: number | null, work: () => void) => {
    const id = order++;
    due.set(id, { at: now() + Math.max(0, ms), again, work });
    return () => void due.delete(id);
  };

  const settle = async () => {
    for (let turn = 0; turn < 20; turn++) await Promise.resolve();
  };

  return {
    now,
    after: (ms, work) => add(ms, null, work),
    every: (ms, work) => add(ms, Math.max(1, ms), work),
    async pass(ms) {
      const end = now() + ms;
      await settle();
      for (;;) {
        const next = [...due].filter(([, entry]) => entry.at <= end).sort(([, a], [, b]) => a.at - b.at)[0];
        if (!next) break;
        const [id, entry] = next;
        turnTo(entry.at);
        if (entry.again === null) due.delete(id);
        else entry.at += entry.again;
        entry.work();
        await settle();
      }
      turnTo(end);
    },
  };
}
