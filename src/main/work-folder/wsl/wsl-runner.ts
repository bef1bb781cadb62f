import type { ProgramHost } from '../programs/program-host';
import { windowsSystemProgram } from '../programs/program-paths';
import { type ProgramResult, runProgram } from '../programs/run-program';

export interface WslExec {
  readonly host: ProgramHost;
  /** The system's `wsl.exe` unless another is given. */
  readonly program?: string | undefined;
}

/** Runs the program `args[0]` inside one distribution. Never fails. */
export type WslRunner = (
  args: readonly string[],
  options?: { seconds?: number; signal?: AbortSignal | undefined },
) => Promise<ProgramResult>;

/** Long enough for a distribution to start. */
const WSL_SECONDS = 30;

export function wslRunnerOf(exec: WslExec, distribution: string): WslRunner {
  return (args, { seconds = WSL_SECONDS, signal } = {}) =>
    runProgram(exec.host, wslProgramOf(exec), inDistribution(distribution, args), seconds, signal);
}

export const wslProgramOf = ({ host, program }: WslExec) =>
  program ?? windowsSystemProgram('wsl.exe', host.env);

/** With `--exec`, no shell interprets the arguments, so they arrive unchanged. */
export const inDistribution = (distribution: string, args: readonly string[]) => [
  '--distribution',
  distribution,
  '--exec',
  ...args,
];

/**
 * Returns the arguments that run a fixed script with bash. The script gets the values as `$1` and so on, never as
 * part of its text.
 */
export const bashScript = (script: string, ...values: readonly string[]) => [
  'bash',
  '-c',
  script,
  'bash',
  ...values,
];

/** Changes to the folder `$1`, which must be a real path. Ends the script if that path now leads through a link. */
export const GO_TO_REAL_FOLDER =
  `cd -- "$1" || exit 126; ` +
  `[ "$(pwd -P)" = "$1" ] || { echo 'The folder was moved while it was being opened.' >&2; exit 126; }`;

/** Returns the single line that a program printed, without its line feed. */
export const printedLine = ({ stdout }: ProgramResult) => stdout.toString().replace(/\n$/, '');
