import { mkdirSync, rmSync, statSync, utimesSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';

const BEAT_MS = 500;

/**
 * Does a work while no other process does one under the same `lock`, a path at which nothing else lies. While it works,
 * it sets the time of that folder anew with each beat. A killed process leaves a folder whose time stands still, and
 * after ten beats the next one takes it away.
 */
export async function oneAtATime(lock, work, { beatMs = BEAT_MS, onWait = () => {} } = {}) {
  let seen;
  // Looks are counted, and not the time: a computer that slept has let nobody beat.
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
