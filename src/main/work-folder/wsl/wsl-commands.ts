import type { ChildProcess } from 'node:child_process';
import type { FolderCommands } from '../places/folder-place';
import { withBoundedMemory } from '../programs/bounded-memory';
import { KILL_SESSION, KILL_SESSION_AFTER_CRASH, startCrashWatcher } from '../programs/crash-watcher';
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
 * Ending `wsl.exe` does not end the programs that it started inside the distribution. So every program runs there in
 * its own process group and session and first prints its id, and a stop kills them from inside the distribution.
 */

const WRAPPER = `echo "${WSL_GROUP_MARKER} $$"; ${GO_TO_REAL_FOLDER}; shift; exec "$@"`;
/**
 * Begins the names of the variables that hold a command, because a Windows command line is too short for a long one.
 */
const PART = 'VELMORA_COMMAND_PART_';
const MOST_PART_CHARACTERS = 30_000;
const RUN_ENCODED =
  `unset encoded; for ((at = 0; ; at++)); do part="${PART}$at"; [ -n "\${!part}" ] || break; ` +
  `encoded+="\${!part}"; unset "$part"; done; ` +
  `exec bash -c "$(printf %s "$encoded" | base64 -d)"`;
/** Git removes its lock files if it is asked to end, so it is not killed at once. */
const END_GROUP_SOFTLY =
  `kill -TERM -- "-$1"; for ((i = 0; i < ${SOFT_STOP_MS / 100}; i++)); ` +
  `do kill -0 -- "-$1" || exit; sleep 0.1; done; ${KILL_SESSION}`;
const STOP_SECONDS = 8;

export function wslCommands(exec: WslExec, distribution: string): FolderCommands {
  const { host } = exec;
  const run = wslRunnerOf(exec, distribution);

  /**
   * A stop can be requested before the line with the group's id was read, because the distribution is still starting
   * or the computer is busy. It must wait for the line, because otherwise it could not reach the program.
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

  function started(
    args: readonly string[],
    env: NodeJS.ProcessEnv,
    stopScript: string,
    groupLine = wslGroupLine(),
  ): StartedProgram {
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
      const env = withVariablesForWsl(host.env, encodedPartsOf(command));
      const groupLine = wslGroupLine();
      return {
        ...started(wrapped(folder, bashScript(RUN_ENCODED)), env, KILL_SESSION, groupLine),
        watch(_, ended) {
          void groupLine.groupId.then((groupId) => {
            if (groupId === null) return;
            const args = inDistribution(distribution, bashScript(KILL_SESSION_AFTER_CRASH, groupId));
            startCrashWatcher(host, wslProgramOf(exec), args, ended);
          });
        },
      };
    },
    gitCommand: (args, folder, environment, { isRead = false }) =>
      started(
        wslGitCommand(args, folder, isRead),
        withVariablesForWsl(host.env, environment),
        END_GROUP_SOFTLY,
      ),
  };
}

/** The command is encoded in base64, which neither Windows nor `wsl.exe` changes. */
function encodedPartsOf(command: string): Record<string, string> {
  const encoded = Buffer.from(command).toString('base64');
  const count = Math.ceil(encoded.length / MOST_PART_CHARACTERS);
  return Object.fromEntries(
    Array.from({ length: count }, (_, at) => [
      PART + at,
      encoded.slice(at * MOST_PART_CHARACTERS, (at + 1) * MOST_PART_CHARACTERS),
    ]),
  );
}

const wslGitCommand = (args: readonly string[], folder: string, isRead: boolean) =>
  wrapped(folder, isRead ? withBoundedMemory('git', args) : ['git', ...args]);

const wrapped = (folder: string, args: readonly string[]) => [
  'setsid',
  '--wait',
  ...bashScript(WRAPPER, folder, ...args),
];

/** `wsl.exe` passes on the variables that WSLENV names, so a token among them is never part of a command line. */
function withVariablesForWsl(
  env: NodeJS.ProcessEnv,
  variables: Readonly<Record<string, string>>,
): NodeJS.ProcessEnv {
  const names = Object.keys(variables);
  const personsOwn = (env.WSLENV ?? '')
    .split(':')
    .filter((entry) => entry !== '' && !names.includes(entry.replace(/\/.*/, '')));
  return { ...env, ...variables, WSLENV: [...personsOwn, ...names].join(':') };
}
