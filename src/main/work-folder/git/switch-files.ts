import type { GitOptions } from './create-git';
import { type GitAnswer, type GitFailure, gitFailed, type GitOutput, outputOf } from './git-answer';
import { TRACKED_STATUS } from './plain-status';

/** By default, git replaces an ignored file, such as one with secrets, if the other branch has committed it. */
const SWITCH = ['switch', '--quiet', '--no-overwrite-ignore'];
const MOST_NAMED_FILES = 5;
export const namesOf = (files: readonly string[]) => files.slice(0, MOST_NAMED_FILES).join('、');

const wentBack = (files: readonly string[]) => `git 沒有寫好這些檔案，所以留在原本的分支：${namesOf(files)}`;
const leftIncomplete = (files: readonly string[]) =>
  `切換分支沒有完成，這些檔案不見了或內容不對：${namesOf(files)}\n請先用 git restore 取回它們，再 Commit。`;

interface ChangedFile {
  /** Relative to the repository's root. */
  readonly path: string;
  readonly isMissing: boolean;
}

/**
 * Runs a `git switch` and checks that it has written all files. Git also exits with 0 if it could not read a file's
 * content or write it, as with a damaged repository, a full disk or a file that another program has locked. The next
 * commit would then delete the file or undo its changes. So this goes back to the branch before, if git can do that
 * without replacing anything. `created` is the name of the branch that the switch creates, which is then deleted again.
 */
export async function switchFiles(
  run: (args: readonly string[], options?: GitOptions) => Promise<GitAnswer>,
  args: readonly string[],
  { created, ...options }: GitOptions & { created?: string },
): Promise<GitAnswer<null>> {
  const head = await headOf(run);
  if (!head.ok) return head;
  const before = await changedFiles(run);
  if (!before.ok) return before;
  const switched = await run([...SWITCH, ...args], options);
  if (!switched.ok) return switched;

  const newlyChanged = async (): Promise<GitAnswer<ChangedFile[]>> => {
    const now = await changedFiles(run);
    const wasChanged = new Set(before.value.map(({ path }) => path));
    return now.ok ? { ok: true, value: now.value.filter(({ path }) => !wasChanged.has(path)) } : now;
  };
  const changed = await newlyChanged();
  if (!changed.ok) return changed;

  if (switched.value.code !== 0) {
    const now = await headOf(run);
    const isPartial = now.ok && now.value.join() === head.value.join() && changed.value.length > 0;
    return isPartial ? incomplete(leftIncomplete, changed.value, switched.value) : gitFailed(switched.value);
  }
  const notWritten = changed.value.filter((file) => reasonFor(file, switched.value) !== undefined);
  if (notWritten.length === 0) return { ok: true, value: null };

  const back = await run([...SWITCH, ...head.value], options);
  const left = await newlyChanged();
  if (!back.ok || back.value.code !== 0 || !left.ok || left.value.length > 0)
    return incomplete(leftIncomplete, notWritten, switched.value);
  if (created !== undefined) await run(['branch', '-D', '--', created]);
  return incomplete(wentBack, notWritten, switched.value);
}

/** Returns the arguments with which `git switch` comes back to this commit or branch. */
async function headOf(run: (args: readonly string[]) => Promise<GitAnswer>): Promise<GitAnswer<string[]>> {
  const branch = await run(['symbolic-ref', '--quiet', 'HEAD']);
  if (!branch.ok) return branch;
  if (branch.value.code === 0)
    return { ok: true, value: [outputOf(branch.value).replace(/^refs\/heads\//, '')] };
  const commit = await run(['rev-parse', 'HEAD']);
  return commit.ok ? { ok: true, value: ['--detach', outputOf(commit.value)] } : commit;
}

async function changedFiles(
  run: (args: readonly string[]) => Promise<GitAnswer>,
): Promise<GitAnswer<ChangedFile[]>> {
  const listed = await run(TRACKED_STATUS);
  if (!listed.ok) return listed;
  if (listed.value.code !== 0) return gitFailed(listed.value);
  // The second letter is the difference between the index and the file.
  const entries = listed.value.stdout
    .toString()
    .split('\0')
    .filter((entry) => /^.[^ ]/.test(entry));
  return { ok: true, value: entries.map((entry) => ({ path: entry.slice(3), isMissing: entry[1] === 'D' })) };
}

/**
 * Returns the line in which git says why it did not write the file. A hook may also change files, and a filter may
 * print the names of those that it writes, so a file that exists only counts if git says that it was unable to write
 * it. Git translates none of these messages.
 */
const reasonFor = ({ path, isMissing }: ChangedFile, { stderr }: GitOutput) =>
  stderr.split('\n').find((line) => line.includes(path) && (isMissing || line.includes('unable to ')));

function incomplete(
  words: (files: readonly string[]) => string,
  files: readonly ChangedFile[],
  output: GitOutput,
): GitFailure {
  return {
    ok: false,
    reason: 'git_failed',
    message: words(files.map(({ path }) => path)),
    gitSays: files.map((file) => reasonFor(file, output)).find(Boolean) ?? output.stderr.trim(),
  };
}
