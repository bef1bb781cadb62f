import type { ProgramHost } from './program-host';
import { withoutRelativeFolders } from './program-paths';

/**
 * A shell script that kills the process group `$1` and whatever else runs in its session, such as a program that
 * `timeout` has started in a group of its own. On macOS, `ps` cannot search for a session.
 */
export const KILL_SESSION = 'kill -s KILL -- "-$1" $(ps -o pid= -s "$1")';

/**
 * A script whose input closes without a line if this program ends before the command, as after a crash or a forced
 * quit. It then kills the command.
 */
export const KILL_SESSION_AFTER_CRASH = `read -r _ || ${KILL_SESSION}`;

/** Watches over a command of this computer that leads the process group `pid`. */
export const watchGroup = (host: ProgramHost, pid: number, ended: Promise<unknown>) =>
  startCrashWatcher(host, '/bin/sh', ['-c', KILL_SESSION_AFTER_CRASH, 'sh', String(pid)], ended, {
    ...host.env,
    PATH: withoutRelativeFolders(host.env.PATH),
  });

/** Starts a small process beside a command, which ends the command if this program is gone before `ended` settles. */
export function startCrashWatcher(
  host: ProgramHost,
  program: string,
  args: readonly string[],
  ended: Promise<unknown>,
  env = host.env,
): void {
  const watcher = host.spawn(program, args, {
    env,
    stdio: ['pipe', 'ignore', 'ignore'],
    windowsHide: true,
    // Whatever ends this program's own group must not end the watcher too.
    detached: host.platform !== 'win32',
  });
  // Without listeners, these errors would be thrown in the main process.
  watcher.on('error', () => {});
  watcher.stdin?.on('error', () => {});
  void ended.then(() => watcher.stdin?.end('\n'));
}
