import { END_MARKED } from './marked-processes';
import type { ProgramHost } from './program-host';
import { withoutRelativeFolders } from './program-paths';

/**
 * A small process beside a command. It ends what the command has started if this program ends without doing so, as after
 * a crash or a forced quit. Then its input closes, whose other end only this program holds.
 */
export interface CrashWatcher {
  /** Must be called when the command has exited, since its id can belong to another program from then on. */
  commandExited(): void;
  /** Must be called when nothing that the command has started is left. */
  end(): void;
}

/** The watcher reads one line when the command has exited, and another one when nothing is left. */
const untilCrash = (ifStillRunning: string) => `read -r _ || ${ifStillRunning}; read -r _ && exit`;

/** A shell script for a command with the mark `$1`. */
export const END_MARKED_AFTER_CRASH = `${untilCrash(':')}; ${END_MARKED}`;

const KILL_GROUP = 'kill -s KILL -- "-$2"';
const END_ALL_AFTER_CRASH = [
  untilCrash(KILL_GROUP),
  // If the id of the exited command exists, it belongs to another program, and so does the group.
  `kill -0 "$2" || ${KILL_GROUP}`,
  END_MARKED,
].join('; ');

/** Watches over a command of this computer with this mark, which leads the process group `pid`. */
export const watchGroup = (host: ProgramHost, mark: number, pid: number) =>
  startCrashWatcher(host, '/bin/sh', ['-c', END_ALL_AFTER_CRASH, 'sh', String(mark), String(pid)], {
    ...host.env,
    PATH: withoutRelativeFolders(host.env.PATH),
  });

export function startCrashWatcher(
  host: ProgramHost,
  program: string,
  args: readonly string[],
  env = host.env,
): CrashWatcher {
  const watcher = host.spawn(program, args, {
    env,
    stdio: ['pipe', 'ignore', 'ignore'],
    windowsHide: true,
    // Whatever ends this program's own group must not end the watcher too.
    detached: host.platform !== 'win32',
  });
  const input = watcher.stdin;
  // Without listeners, these errors would be thrown in the main process.
  watcher.on('error', () => {});
  input?.on('error', () => {});
  return {
    commandExited() {
      if (!input?.writableEnded) input?.write('\n');
    },
    end() {
      if (!input?.writableEnded) input?.end('\n\n');
    },
  };
}
