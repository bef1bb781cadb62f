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

export function createProgramHost(
  parts: Partial<Pick<ProgramHost, 'spawn' | 'platform' | 'env' | 'timers'>> = {},
): ProgramHost {
  const {
    spawn = systemSpawn,
    platform = process.platform,
    env = process.env,
    timers = systemTimers,
  } = parts;
  let pathIsWhole: Promise<void> | undefined;
  const host: ProgramHost = {
    pathIsWhole: () => (pathIsWhole ??= takePersonsPath(host)),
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
