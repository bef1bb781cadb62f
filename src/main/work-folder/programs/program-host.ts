import { type ChildProcess, spawn as systemSpawn, type SpawnOptions } from 'node:child_process';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { takePersonsPath } from './persons-path';
import { createGitFinder } from './program-paths';

export type Spawn = (program: string, args: readonly string[], options: SpawnOptions) => ChildProcess;

/** The computer, as far as starting and stopping programs on it goes. */
export interface ProgramHost {
  readonly spawn: Spawn;
  /** The operating system as Node names it. */
  readonly platform: string;
  /** The variables that every started program inherits. Their PATH is only whole once `pathIsWhole` has settled. */
  readonly env: NodeJS.ProcessEnv;
  pathIsWhole(): Promise<void>;
  readonly timers: Timers;
  /** The full path of git. On a computer without git, nothing is at that path. */
  gitProgram(): string;
  /** The stops that have begun and not ended. The program's quit waits for them. */
  readonly stopsUnderWay: Set<Promise<void>>;
  /** For each program that has ended and left processes behind, the call that stops them. */
  readonly leftBehind: Set<() => void>;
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
  /** A shell that a busy computer kept from answering would else leave the PATH short for days. */
  function pathIsWhole(): Promise<void> {
    if (pathTaken && timers.now() < askAgainAt) return pathTaken;
    askAgainAt = Infinity;
    pathTaken = takePersonsPath(host).then((isTaken) => {
      if (!isTaken) askAgainAt = timers.now() + ASK_AGAIN_MS;
    });
    return pathTaken;
  }
  const host: ProgramHost = {
    pathIsWhole,
    spawn,
    platform,
    env,
    timers,
    gitProgram: createGitFinder(platform, env),
    stopsUnderWay: new Set(),
    leftBehind: new Set(),
  };
  return host;
}
