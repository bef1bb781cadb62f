import { mkdirSync, rmSync, statSync, utimesSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';

const BEAT_MS = 500;

/**
 * Runs `work` while no other process runs one with the same `lock`, the path of a folder that exists only meanwhile.
 * With each beat, the process updates the time of the folder. If a process is killed, the time no longer changes, and
 * after ten beats the next process removes the folder.
 */
export async function oneAtATime(lock, work, { beatMs = BEAT_MS, onWait = () => {} } = {}) {
  let seen;
  // Counts the checks instead of the time, because no process updates its folder while the computer sleeps.
  let looks = 0;
  while (!make(lock)) {
    const changed = changedAt(lock);
    if (seen === undefined) onWait();
    looks = changed === seen ? looks + 1 : 0;
    seen = changed;
    if (looks === 10) rmSync(lock, { recursive: true, force: true });
    await wait(beatMs);
  }
  const beat = setInterval(() => {
    const now = new Date();
    // After a long sleep of the computer, another process may have taken the folder away.
    if (changedAt(lock) !== null) utimesSync(lock, now, now);
  }, beatMs);
  try {
    return await work();
  } finally {
    clearInterval(beat);
    rmSync(lock, { recursive: true, force: true });
  }
}

function make(lock) {
  try {
    mkdirSync(lock);
    return true;
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
    return false;
  }
}

/** Null once the folder has gone. */
const changedAt = (lock) => statSync(lock, { throwIfNoEntry: false })?.mtimeMs ?? null;
