/** The clock and the timers that a part is handed, so that a test can control them. */
export interface Timers {
  /** Milliseconds since the epoch. */
  now(): number;
  /** Runs `work` once after `ms`. Returns the function that cancels it. */
  after(ms: number, work: () => void): () => void;
  /** Runs `work` every `ms`. Returns the function that stops it. */
  every(ms: number, work: () => void): () => void;
}

export const systemTimers: Timers = {
  now: () => Date.now(),
  after(ms, work) {
    const timer = setTimeout(work, ms);
    return () => clearTimeout(timer);
  },
  every(ms, work) {
    const timer = setInterval(work, ms);
    return () => clearInterval(timer);
  },
};
