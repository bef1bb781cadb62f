import { open, readFile } from 'node:fs/promises';
import { nullIfMissing } from '../../files/file-errors';
import { removeWhenFree, renameWhenFree } from '../../files/when-free';
import type { FolderPlace } from '../places/folder-place';
import type { Git } from './create-git';
import { answersIn, type GitFailure, gitFailed, NEXT_ANSWER } from './git-answer';

/**
 * Puts back what was staged before `work`, unless that has made a commit. The person may have staged an older version
 * of a file, which exists nowhere else. Git itself could not keep it, because it writes no tree while there are
 * unresolved conflicts.
 */
export async function withIndexKept<Answer extends { ok: true } | { ok: false; reason: string }>(
  git: Git,
  place: FolderPlace,
  work: () => Promise<Answer>,
): Promise<Answer | GitFailure> {
  const asked = await git.run(place, INDEX_AND_HEAD);
  if (!asked.ok) return asked;
  const [path = '', head] = answersIn(asked.value);
  if (head === undefined) return gitFailed(asked.value);
  const isWhole = /^([a-z]:)?\//i.test(path);
  const file = place.fileSystemPath(isWhole ? path : `${place.root}/${path}`);
  const before = await readFile(file).catch(nullIfMissing);

  const answer = await work();
  // If there was nothing to commit, the new index stays: the old one would list files again of which only the time has
  // changed.
  if (answer.ok || answer.reason === 'nothing_to_commit') return answer;
  // Git may have made the commit in spite of the failure, such as one of a hook that runs afterwards.
  const now = await git.run(place, INDEX_AND_HEAD);
  if (now.ok && answersIn(now.value)[1] === head) await replaceIndex(file, before);
  return answer;
}

/** Before the first commit, git repeats the word `HEAD` and fails. */
const INDEX_AND_HEAD = ['rev-parse', '--git-path', 'index', NEXT_ANSWER, 'HEAD'];

async function replaceIndex(file: string, bytes: Buffer | null): Promise<void> {
  // Git creates the same file when it changes the index, and fails if it exists.
  const lock = `${file}.lock`;
  try {
    const opened = await open(lock, 'wx');
    try {
      await opened.writeFile(bytes ?? '').finally(() => opened.close());
      if (bytes) return await renameWhenFree(lock, file);
      await removeWhenFree(file);
      await removeWhenFree(lock);
    } catch (error) {
      // If the lock stayed, git would refuse every later step. The disk may have been full only for a moment.
      await removeWhenFree(lock);
      throw error;
    }
  } catch (error) {
    console.warn('What was staged was not put back.', error);
  }
}
