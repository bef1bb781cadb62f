import { randomInt } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import type { Timers } from '@velmora/core/time/timers';

/**
 * Each shell command gets its own limit of resident memory, in kilobytes. Linux no longer enforces this limit, but a
 * process inherits it from the one that started it. So it tells which processes belong to the command after they have
 * left its session. A variable would not do: a database that gives itself a title writes over it, and an editor that was
 * already open takes it over from the command that opened a file in it.
 */
export const newMark = () => randomInt(2 ** 40, 2 ** 41);

/** A shell script that sets the mark `$1`. */
export const SET_MARK = 'ulimit -S -m "$1" 2>/dev/null';

/** Returns the program and its arguments that run another one with this mark. */
export const withMark = (mark: number, { program, args }: { program: string; args: readonly string[] }) => ({
  program: '/bin/sh',
  args: ['-c', `${SET_MARK}; shift; exec "$@"`, 'sh', String(mark), program, ...args],
});

/** A shell script that prints the ids of the processes with the mark `$1`. */
export const FIND_MARKED =
  `for limits in $(grep -lsE "^Max resident set +$(($1 * 1024)) " /proc/[0-9]*/limits); do at="\${limits%/limits}"; ` +
  // A process stays listed until its parent has noticed its end.
  `grep -qs '^State:.[^ZX]' "$at/status" && echo "\${at#/proc/}"; done`;

/** Repeated, because a process can start another one before it is killed. */
export const KILL_MARKED = `for round in 1 2 3 4 5; do kill -KILL $(${FIND_MARKED}); done`;

/** Asks these processes to end, and kills those that are still there 5 seconds later. */
export const END_MARKED =
  `kill -TERM $(${FIND_MARKED}); for second in 1 2 3 4 5; do [ -n "$(${FIND_MARKED})" ] || exit; sleep 1; done; ` +
  KILL_MARKED;

/** The ids of the processes with this mark. Always empty on macOS and Windows. */
export function markedProcesses(mark: number): number[] {
  const limit = new RegExp(`^Max resident set +${mark * 1024} `, 'm');
  const isMarked = (pid: number) => {
    try {
      if (!limit.test(readFileSync(`/proc/${pid}/limits`, 'latin1'))) return false;
      // Throws for a process of another user, which cannot be ended either.
      process.kill(pid, 0);
      return !HAS_ENDED.test(readFileSync(`/proc/${pid}/status`, 'latin1'));
    } catch {
      return false;
    }
  };
  try {
    return readdirSync('/proc')
      .map(Number)
      .filter((pid) => pid > 0 && isMarked(pid));
  } catch {
    return [];
  }
}

/** A process stays listed until its parent has noticed its end. */
const HAS_ENDED = /^State:\s*[ZX]/m;

const LOOK_AGAIN_MS = 250;
/** The processes have 5 seconds to end by themselves. */
const PATIENT_LOOKS = 20;
/** A process can start another one before it is killed, but this must end. */
const MOST_LOOKS = 40;

/**
 * Asks these processes to end, and kills those that are still there 5 seconds later. They are not killed at once,
 * because one of them may be an editor that the agent has opened for the person. Returns a promise if there are any.
 */
export function endMarkedProcesses(mark: number, timers: Pick<Timers, 'after'>): Promise<void> | void {
  const marked = markedProcesses(mark);
  signalAll(marked, 'SIGTERM');
  if (marked.length > 0) return killLater(mark, timers);
}

async function killLater(mark: number, timers: Pick<Timers, 'after'>): Promise<void> {
  for (let looks = 1; looks <= MOST_LOOKS; looks++) {
    await new Promise<void>((resolve) => timers.after(LOOK_AGAIN_MS, resolve));
    // Searched for anew, because the id of one that has ended may belong to another program now.
    const left = markedProcesses(mark);
    if (left.length === 0) return;
    if (looks >= PATIENT_LOOKS) signalAll(left, 'SIGKILL');
  }
}

function signalAll(pids: readonly number[], signal: NodeJS.Signals): void {
  for (const pid of pids) {
    try {
      process.kill(pid, signal);
    } catch {
      // It has just ended.
    }
  }
}
