import { readdirSync, readFileSync } from 'node:fs';
import { constants } from 'node:os';

/**
 * The variable whose value is different for each shell command. What the command starts inherits it, so Linux also
 * tells which processes belong to the command after they have left its session, as with `setsid`.
 */
export const COMMAND_MARK = 'VELMORA_COMMAND';

/** The ids of the processes with this mark. Always empty on macOS and Windows. */
export function markedProcesses(mark: string): number[] {
  const isMarked = (pid: number) => {
    try {
      return readFileSync(`/proc/${pid}/environ`, 'latin1').split('\0').includes(`${COMMAND_MARK}=${mark}`);
    } catch {
      // It has just ended, or belongs to another user.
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

/**
 * Asks these processes to end. They are not killed, because one of them may be an editor that the agent has opened for
 * the person, with text that is not saved yet. But one that ignores the request would run on for ever.
 */
export function endMarkedProcesses(mark: string): void {
  for (const pid of markedProcesses(mark)) {
    try {
      process.kill(pid, ignoresSigterm(pid) ? 'SIGKILL' : 'SIGTERM');
    } catch {
      // It has just ended.
    }
  }
}

/** Linux lists the ignored signals as the bits of a hexadecimal number. */
function ignoresSigterm(pid: number): boolean {
  const ignored = /^SigIgn:\s*(\w+)/m.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1] ?? '0';
  return ((BigInt(`0x${ignored}`) >> BigInt(constants.signals.SIGTERM - 1)) & 1n) === 1n;
}
