import { randomUUID } from 'node:crypto';
import { lastOf } from '../files/cut-at';
import { knownGitWords } from './plain-git-words';

export interface GitOutput {
  /** Null if a signal ended git. */
  readonly code: number | null;
  readonly stdout: Buffer;
  readonly stderr: string;
}

export interface GitFailure {
  readonly ok: false;
  readonly reason: 'timed_out' | 'git_missing' | 'git_failed';
  /** A message of this program. */
  readonly message?: string;
  /**
   * What git wrote, which is only for the person. The links and settings of a received repository can make git read any
   * file of the computer, and it repeats the lines that it does not understand.
   */
  readonly gitSays?: string;
}

/** For a `GitOutput`, `ok` only means that git ran, not that it succeeded. The caller must check the exit code. */
export type GitAnswer<Value = GitOutput> = { ok: true; value: Value } | GitFailure;

const MOST_MESSAGE_CHARACTERS = 4_000;
/** The person can see git's own message when they take the same step. */
export const GIT_FAILED = 'git 沒有完成這個步驟。請在終端機執行同一個步驟，看 git 的說明。';
export const GIT_WAS_KILLED = 'git 還沒完成就被結束了，可能需要太多記憶體。';

export const outputOf = ({ stdout }: GitOutput) => stdout.toString().trim();

/**
 * Separates the answers of one `git rev-parse`, which prints every option that it does not know. A folder's name may
 * contain a line feed, but nobody can foresee this option and name a folder after it.
 */
export const NEXT_ANSWER = `--${randomUUID()}`;
/** Not trimmed, because a folder's name may begin or end with a space. */
export const answersIn = ({ stdout }: GitOutput) => stdout.toString().split(`\n${NEXT_ANSWER}\n`);

/** Git reports some errors only on its standard output. */
export function gitFailed(output: GitOutput): GitFailure {
  const gitSays = lastOf(output.stderr.trim() || outputOf(output), MOST_MESSAGE_CHARACTERS);
  if (gitSays !== '') return { ok: false, reason: 'git_failed', gitSays };
  return { ok: false, reason: 'git_failed', message: output.code === null ? GIT_WAS_KILLED : '' };
}

/** The message of a failure for the agent, without anything that only git wrote. */
export const messageForAgent = ({ message, gitSays }: GitFailure) =>
  message ?? (gitSays === undefined ? undefined : (knownGitWords(gitSays) ?? GIT_FAILED));
