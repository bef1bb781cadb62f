import type { ChildProcess } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import type { FolderCommands } from '../places/folder-place';
import { withBoundedMemory } from '../programs/bounded-memory';
import { spawnOptionsOf, type StartedProgram } from '../programs/started-program';
import { SOFT_STOP_MS } from '../programs/stop-tree';
import { WSL_GROUP_MARKER, type WslGroupLine, wslGroupLine } from './wsl-group-line';
import {
  bashScript,
  GO_TO_REAL_FOLDER,
  inDistribution,
  type WslExec,
  wslProgramOf,
  wslRunnerOf,
} from './wsl-runner';

/*
 * Ending `wsl.exe` does not end what it started inside the distribution. So every program runs there in a process
 * group of its own, whose id it prints first, and a stop kills that group from the inside. A shell command also carries a
 * mark among its variables, by which a stop finds what has left the group, even after the command's end.
 */

const WRAPPER = `echo "${WSL_GROUP_MARKER} $$"; ${GO_TO_REAL_FOLDER}; shift; exec "$@"`;
const MARK = 'VELMORA_COMMAND';
const RUN_ENCODED = `export ${MARK}="$2"; exec bash -c "$(printf %s "$1" | base64 -d)"`;
const KILL_GROUP = 'kill -KILL -- "-$1"';
const FIND_MARKED = `grep -lszxF -- "${MARK}=$1" /proc/[0-9]*/environ`;
const HAS_MARKED = `[ -n "$(${FIND_MARKED})" ]`;
/** In rounds, because a process can start another one before it is killed. */
const KILL_MARKED = `for round in 1 2 3 4 5; do for file in $(${FIND_MARKED}); do kill -KILL "\${file//[!0-9]/}"; done; done`;
/** Git removes its lock files when it is asked to end, so it is asked first. */
const END_GROUP_SOFTLY =
  `kill -TERM -- "-$1"; for ((i = 0; i < ${SOFT_STOP_MS / 100}; i++)); ` +
  `do kill -0 -- "-$1" || exit; sleep 0.1; done; ${KILL_GROUP}`;
const STOP_SECONDS = 8;

export function wslCommands(exec: WslExec, distribution: string): FolderCommands {
  const { host } = exec;
  const run = wslRunnerOf(exec, distribution);

  /**
   * A stop can come before the line: while the distribution wakes up, or when a busy computer has not read it yet. Then
   * nothing but this wait would reach the program.
   */
  function groupIdFrom(groupLine: WslGroupLine, child: ChildProcess): Promise<string | null> {
    return new Promise((resolve) => {
      const settle = (groupId: string | null) => {
        clearTimer();
        resolve(groupId);
      };
      const clearTimer = host.timers.after(STOP_SECONDS * 1000, () => settle(null));
      child.once('close', () => settle(null));
      void groupLine.groupId.then(settle);
    });
  }

  async function stopWslProgram(child: ChildProcess, groupLine: WslGroupLine, script: string): Promise<void> {
    const groupId = await groupIdFrom(groupLine, child);
    if (groupId !== null) await run(bashScript(script, groupId), { seconds: STOP_SECONDS });
    child.kill('SIGKILL');
  }

  function started(args: readonly string[], env: NodeJS.ProcessEnv, stopScript: string): StartedProgram {
    const groupLine = wslGroupLine();
    return {
      program: wslProgramOf(exec),
      args: inDistribution(distribution, args),
      options: { ...spawnOptionsOf(host, { asGroup: true }), env },
      takeOutput: groupLine.take,
      stop: (child) => stopWslProgram(child, groupLine, stopScript),
    };
  }

  return {
    shellCommand(command, folder) {
      const mark = randomUUID();
      const shell = started(wslShellCommand(command, folder, mark), host.env, KILL_GROUP);
      return {
        ...shell,
        async stop(child) {
          // After its end, the group's id may belong to somebody else.
          if (child.exitCode === null && child.signalCode === null) await shell.stop(child);
          await run(bashScript(KILL_MARKED, mark), { seconds: STOP_SECONDS });
        },
        left: async () => (await run(bashScript(HAS_MARKED, mark))).exitCode === 0,
      };
    },
    gitCommand: (args, folder, environment, { isRead = false }) =>
      started(wslGitCommand(args, folder, isRead), handedIntoWsl(host.env, environment), END_GROUP_SOFTLY),
  };
}

/** The command travels in base64, which no quoting of the Windows command line can change. */
const wslShellCommand = (command: string, folder: string, mark: string) =>
  wrapped(folder, bashScript(RUN_ENCODED, Buffer.from(command).toString('base64'), mark));

const wslGitCommand = (args: readonly string[], folder: string, isRead: boolean) =>
  wrapped(folder, isRead ? withBoundedMemory('git', args) : ['git', ...args]);

const wrapped = (folder: string, args: readonly string[]) => [
  'setsid',
  '--wait',
  ...bashScript(WRAPPER, folder, ...args),
];

/** `wsl.exe` hands on the variables that WSLENV names, so a token among them never stands on a command line. */
function handedIntoWsl(
  env: NodeJS.ProcessEnv,
  variables: Readonly<Record<string, string>>,
): NodeJS.ProcessEnv {
  const names = Object.keys(variables);
  const personsOwn = (env.WSLENV ?? '')
    .split(':')
    .filter((entry) => entry !== '' && !names.includes(entry.replace(/\/.*/, '')));
  return { ...env, ...variables, WSLENV: [...personsOwn, ...names].join(':') };
}
