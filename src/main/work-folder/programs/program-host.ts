import { type ChildProcess, spawn as systemSpawn, type SpawnOptions } from 'node:child_process';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createGitFinder } from './program-paths';
import { runProgram } from './run-program';

export type Spawn = (program: string, args: readonly string[], options: SpawnOptions) => ChildProcess;

/** What is needed to start and stop programs on the computer. */
export interface ProgramHost {
  readonly spawn: Spawn;
  /** The operating system as Node names it. */
  readonly platform: string;
  /**
   * The variables that every started program inherits. Their PATH may be incomplete until `whenPathIsComplete` has
   * settled.
   */
  readonly env: NodeJS.ProcessEnv;
  whenPathIsComplete(): Promise<void>;
  readonly timers: Timers;
  /** Returns the full path of git. If git is not installed, no file exists at that path. */
  gitProgram(): string;
  /** The stops that are still running. The program waits for them before it quits. */
  readonly stopsUnderWay: Set<Promise<void>>;
}

const ASK_AGAIN_MS = 600_000;

export function createProgramHost(
  parts: Partial<Pick<ProgramHost, 'spawn' | 'platform' | 'env' | 'timers'>> = {},
): ProgramHost {
  const {
    spawn = systemSpawn,
    platform = process.platform,
    env = process.env,
    timers = systemTimers,
  } = parts;
  let pathTaken: Promise<void> | undefined;
  let askAgainAt = 0;
  /**
   * Tries again after a failure. Otherwise, if the shell did not respond on a busy computer, the PATH would stay
   * incomplete until the program is restarted.
   */
  function whenPathIsComplete(): Promise<void> {
    if (pathTaken && timers.now() < askAgainAt) return pathTaken;
    askAgainAt = Infinity;
    pathTaken = takePersonsPath(host).then((isTaken) => {
      if (!isTaken) askAgainAt = timers.now() + ASK_AGAIN_MS;
    });
    return pathTaken;
  }
  const host: ProgramHost = {
    whenPathIsComplete,
    spawn,
    platform,
    env,
    timers,
    gitProgram: createGitFinder(platform, env),
    stopsUnderWay: new Set(),
  };
  return host;
}

/** How long the start-up files of the person's shell may take. Some of them check for updates over the network. */
const SHELL_SECONDS = 10;
/** Marks the line with the PATH, because those files may print other text before and after it. */
const MARK = 'velmora-path:';

/**
 * On macOS, a program that is opened from the Finder has a PATH with only the system's own folders. The agent's
 * commands and git's hooks would not find node, git-lfs and other programs that the person has installed. So this
 * reads the PATH from the person's own shell. Returns false if that failed.
 */
async function takePersonsPath(host: ProgramHost): Promise<boolean> {
  const { platform, env } = host;
  // A program that is started from a terminal inherits the PATH of its shell.
  if (platform !== 'darwin' || env.TERM !== undefined) return true;
  const command = `echo ${MARK}; /usr/bin/printenv PATH`;
  const shell = await runProgram(host, env.SHELL || '/bin/zsh', ['-ilc', command], SHELL_SECONDS);
  // The exit code is ignored, because a process that the start-up files left running may keep the output open.
  const path = new RegExp(`^${MARK}\n(.+)$`, 'm').exec(shell.stdout.toString())?.[1];
  if (path) env.PATH = path;
  else console.warn("The PATH of the person's shell was not found.", shell.stderr);
  return path !== undefined;
}
