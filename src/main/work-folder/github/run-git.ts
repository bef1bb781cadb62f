import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { CANCELLED, failed } from '../../signed-requests/request-answers';
import { createKeptOutput } from '../commands/kept-output';
import type { FolderCommands } from '../places/folder-place';
import { awaitEnd } from '../programs/await-end';
import { followProgramText } from '../programs/follow-program';
import type { ProgramHost } from '../programs/program-host';
import { NO_OTHER_SIGN_IN, shownOutput, signInWith } from './clone-token';

export interface GitHubParts {
  readonly host: ProgramHost;
  /** GitHub's origin. */
  readonly base: string;
  readonly seconds?: number;
}

export interface GitCall {
  readonly args: readonly string[];
  readonly cwd: string;
  readonly token?: string;
  readonly variables?: Readonly<Record<string, string>>;
  readonly seconds: number;
  readonly signal: AbortSignal;
  /**
   * Whether the command reads the folder's own settings. Its memory is then limited, because they may name an endless
   * file.
   */
  readonly isRead?: boolean;
}

export interface GitRun {
  /** Null if git exceeded its time, was cancelled or never started. */
  readonly exitCode: number | null;
  /** Both streams, in the order in which they were written. */
  readonly output: string;
  /** Only the standard output, without git's warnings. */
  readonly printed: string;
  readonly timedOut: boolean;
  readonly cancelled: boolean;
}

/** An agent may have added a hook or a file system monitor to the settings, and either would inherit the token. */
const NO_PROGRAMS_OF_THE_FOLDER = ['-c', 'core.fsmonitor=false', '-c', 'core.hooksPath=/dev/null'];
const MOST_OUTPUT_CHARACTERS = 30_000;
const LAST_LINES = 20;

/** Runs one git command for the site's work with GitHub. Never fails, and never returns the token. */
export async function runGit(
  { host, base, commands }: GitHubParts & { commands: FolderCommands },
  { args, cwd, token = '', variables, seconds, signal, isRead = false }: GitCall,
): Promise<GitRun> {
  if (signal.aborted) return { exitCode: null, output: '', printed: '', timedOut: false, cancelled: true };
  const environment = { ...variables, ...signInWith(token, base), GIT_TERMINAL_PROMPT: '0' };
  const settings = [...NO_PROGRAMS_OF_THE_FOLDER, ...NO_OTHER_SIGN_IN];
  const started = commands.gitCommand([...settings, ...args], cwd, environment, {
    asGroup: true,
    isRead,
  });

  const output = createKeptOutput(MOST_OUTPUT_CHARACTERS);
  const printed = createKeptOutput(MOST_OUTPUT_CHARACTERS);
  const git = followProgramText(host, started, (text, stream) => {
    output.add(text);
    if (stream === 'stdout') printed.add(text);
  });
  const { exitCode, timedOut, cancelled, error } = await awaitEnd(git, {
    seconds,
    signal,
    timers: host.timers,
  });
  if (error) output.add(error.message);
  return {
    exitCode,
    output: shownOutput(output.result().output, token),
    printed: shownOutput(printed.result().output, token).trim(),
    timedOut,
    cancelled,
  };
}

/** Returns the answer for a run whose exit code was not 0. */
export function gitFailure({ cancelled, timedOut, output }: GitRun): RequestAnswer {
  if (cancelled) return CANCELLED;
  const message = output.trim().split('\n').slice(-LAST_LINES).join('\n');
  return failed(timedOut ? 'timed_out' : 'git_failed', { message });
}
