import { readFile, writeFile } from 'node:fs/promises';
import { nullIfMissing } from '../../files/file-errors';
import { removeWhenFree, renameWhenFree } from '../../files/when-free';
import type { FolderPlace } from '../places/folder-place';
import { type Git, runToTheEnd } from './create-git';
import { type GitFailure, outputOf } from './git-answer';

/**
 * Puts back what was staged before `work`, unless that has made a commit. The person may have staged an older version of a
 * file, which is nowhere else. Git itself could not keep it, because it writes no tree while there are unresolved
 * conflicts.
 */
export async function withIndexKept<Answer extends { ok: true } | { ok: false; reason: string }>(
  git: Git,
  place: FolderPlace,
  work: () => Promise<Answer>,
): Promise<Answer | GitFailure> {
  const named = await runToTheEnd(git, place, ['rev-parse', '--git-path', 'index']);
  if (!named.ok) return named;
  const path = outputOf(named.value);
  const isWhole = /^([a-z]:)?\//i.test(path);
  const file = place.fileSystemPath(isWhole ? path : `${place.root}/${path}`);
  const before = await readFile(file).catch(nullIfMissing);
  const head = await git.run(place, READ_HEAD);
  if (!head.ok) return head;

  const answer = await work();
  // If only the times of files had changed, the old index would list them as changes again.
  if (answer.ok || answer.reason === 'nothing_to_commit') return answer;
  // Git may have made the commit in spite of the failure, such as one of a hook that runs afterwards.
  const now = await git.run(place, READ_HEAD);
  if (now.ok && outputOf(now.value) === outputOf(head.value)) await replaceIndex(file, before);
  return answer;
}

const READ_HEAD = ['rev-parse', '--quiet', '--verify', 'HEAD'];

async function replaceIndex(file: string, bytes: Buffer | null): Promise<void> {
  // Like git, which fails while this file exists.
  const lock = `${file}.lock`;
  try {
    await writeFile(lock, bytes ?? '', { flag: 'wx' });
    if (bytes) await renameWhenFree(lock, file);
    else await Promise.all([file, lock].map((path) => removeWhenFree(path)));
  } catch (error) {
    console.warn('What was staged was not put back.', error);
  }
}
