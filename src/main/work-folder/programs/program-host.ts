import { type ChildProcess, spawn as systemSpawn, type SpawnOptions } from 'node:child_process';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { takePersonsPath } from './persons-path';
import { createGitFinder } from './program-paths';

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
