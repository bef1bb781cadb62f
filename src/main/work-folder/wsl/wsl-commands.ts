import type { ChildProcess } from 'node:child_process';
import type { FolderCommands } from '../places/folder-place';
import { withBoundedMemory } from '../programs/bounded-memory';
import { END_MARKED_AFTER_CRASH, startCrashWatcher } from '../programs/crash-watcher';
import { FIND_MARKED, KILL_MARKED, newMark, SET_MARK } from '../programs/marked-processes';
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
 * its own process group and first prints its id, and a stop kills that group from inside the distribution. A shell
 * command also has a mark that its processes inherit. With it, a stop finds those that have left the group, even after
 * the command has ended.
 */

const WRAPPER = `echo "${WSL_GROUP_MARKER} $$"; ${GO_TO_REAL_FOLDER}; shift; exec "$@"`;
/** A Windows command line is too short for a long command, so the command comes in variables, which it does not see. */
const PART = 'VELMORA_COMMAND_PART_';
const MOST_PART_CHARACTERS = 30_000;
const RUN_ENCODED =
  `unset encoded; for ((at = 0; ; at++)); do part="${PART}$at"; [ -n "\${!part}" ] || break; ` +
  `encoded+="\${!part}"; unset "$part"; done; ` +
  `${SET_MARK}; exec bash -c "$(printf %s "$encoded" | base64 -d)"`;
const KILL_GROUP = 'kill -KILL -- "-$1"';
const HAS_MARKED = `[ -n "$(${FIND_MARKED})" ]`;
/** Git removes its lock files if it is asked to end, so it is not killed at once. */
const END_GROUP_SOFTLY =
  `kill -TERM -- "-$1"; for ((i = 0; i < ${SOFT_STOP_MS / 100}; i++)); ` +
  `do kill -0 -- "-$1" || exit; sleep 0.1; done; ${KILL_GROUP}`;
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
      const mark = String(newMark());
      const env = withVariablesForWsl(host.env, encodedPartsOf(command));
      const shell = started(wrapped(folder, bashScript(RUN_ENCODED, mark)), env, KILL_GROUP);
      return {
        ...shell,
        async stop(child) {
          // After the program has ended, the group's id may belong to another program.
          if (child.exitCode === null && child.signalCode === null) await shell.stop(child);
          await run(bashScript(KILL_MARKED, mark), { seconds: STOP_SECONDS });
        },
        left: async () => (await run(bashScript(HAS_MARKED, mark))).exitCode === 0,
        watch: () =>
          startCrashWatcher(
            host,
            wslProgramOf(exec),
            inDistribution(distribution, bashScript(END_MARKED_AFTER_CRASH, mark)),
          ),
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

/** In base64, which nothing on the way changes. */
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
