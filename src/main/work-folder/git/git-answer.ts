import { lastOf } from '../files/cut-at';

export interface GitOutput {
  /** Null when a signal ended git. */
  readonly code: number | null;
  readonly stdout: Buffer;
  readonly stderr: string;
}

export interface GitFailure {
  readonly ok: false;
  readonly reason: 'timed_out' | 'git_missing' | 'git_failed';
  readonly message?: string;
}

/** For a `GitOutput`, `ok` only says that git ran to its end: the caller judges the exit code. */
export type GitAnswer<Value = GitOutput> = { ok: true; value: Value } | GitFailure;

const MOST_MESSAGE_CHARACTERS = 4_000;

export const outputOf = ({ stdout }: GitOutput) => stdout.toString().trim();

/** Git tells of some failures on its standard output alone. */
export const gitFailed = (output: GitOutput): GitFailure => ({
  ok: false,
  reason: 'git_failed',
  message: lastOf(output.stderr.trim() || outputOf(output), MOST_MESSAGE_CHARACTERS),
});
