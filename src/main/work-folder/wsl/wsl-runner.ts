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

/** Long enough for a distribution that sleeps to wake up. */
const WSL_SECONDS = 30;

export function wslRunnerOf(exec: WslExec, distribution: string): WslRunner {
  return (args, { seconds = WSL_SECONDS, signal } = {}) =>
    runProgram(exec.host, wslProgramOf(exec), inDistribution(distribution, args), seconds, signal);
}

export const wslProgramOf = ({ host, program }: WslExec) =>
  program ?? windowsSystemProgram('wsl.exe', host.env);

/** With `--exec` no shell reads the arguments, so each one arrives whole. */
export const inDistribution = (distribution: string, args: readonly string[]) => [
  '--distribution',
  distribution,
  '--exec',
  ...args,
];

/** The arguments that run a fixed script with bash. The values reach it as `$1` and so on, never as part of its text. */
export const bashScript = (script: string, ...values: readonly string[]) => [
  'bash',
  '-c',
  script,
  'bash',
  ...values,
];

/** Goes to the folder `$1`, a real path, unless a link has come to lead there. Ends the script otherwise. */
export const GO_TO_REAL_FOLDER =
  `cd -- "$1" || exit 126; ` +
  `[ "$(pwd -P)" = "$1" ] || { echo 'The folder was moved while it was being opened.' >&2; exit 126; }`;

/** The one line that a program printed, without its line feed. */
export const printedLine = ({ stdout }: ProgramResult) => stdout.toString().replace(/\n$/, '');
