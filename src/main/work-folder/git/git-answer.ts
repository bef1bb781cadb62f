import { lastOf } from '../files/cut-at';

export interface GitOutput {
  /** Null if a signal ended git. */
  readonly code: number | null;
  readonly stdout: Buffer;
  readonly stderr: string;
}

export interface GitFailure {
  readonly ok: false;
  readonly reason: 'timed_out' | 'git_missing' | 'git_failed';
  readonly message?: string;
}

/** For a `GitOutput`, `ok` only means that git ran, not that it succeeded. The caller must check the exit code. */
export type GitAnswer<Value = GitOutput> = { ok: true; value: Value } | GitFailure;

const MOST_MESSAGE_CHARACTERS = 4_000;
export const GIT_WAS_KILLED = 'git 還沒完成就被結束了，可能需要太多記憶體。';

export const outputOf = ({ stdout }: GitOutput) => stdout.toString().trim();

/** Git reports some errors only on its standard output. */
export const gitFailed = (output: GitOutput): GitFailure => ({
  ok: false,
  reason: 'git_failed',
  message: lastOf(
    output.stderr.trim() || outputOf(output) || (output.code === null ? GIT_WAS_KILLED : ''),
    MOST_MESSAGE_CHARACTERS,
  ),
});
