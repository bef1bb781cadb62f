import { lstat, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { repositoryAddressOf } from '@velmora/core/work-folder/github-repository';
import { nullIfMissing } from '../../files/file-errors';
import { done, refused } from '../../signed-requests/request-answers';
import { GIT_FOLDER } from '../places/folder-place';
import { folderKind } from '../runner/folder-kind';
import { gitFailure, type GitHubParts, runGit } from './run-git';

const CLONE_SECONDS = 600;

/** Clones a GitHub repository into a new folder, or into the Work Folder itself while that is empty. */
export function createGitClone(parts: GitHubParts) {
  const { base, seconds = CLONE_SECONDS } = parts;
  /** A clone that is stopped removes its target, which must then be its own and not another clone's. */
  const targetsUnderWay = new Set<string>();

  return folderKind('git_clone', async ({ repository, directory: asked, token }, place, signal) => {
    const directory = asked || repository.slice(repository.indexOf('/') + 1);
    const resolved = await place.resolveInside(directory, { mustExist: false });
    if (!resolved.ok) return refused(resolved.reason);
    if (place.entersGitFolder(resolved.path)) return refused('git_folder');

    const target = place.fileSystemPath(resolved.path);
    const isWorkFolder = place.relativeOf(resolved.path) === '';
    if (targetsUnderWay.has(target)) return refused('directory_exists');
    targetsUnderWay.add(target);
    try {
      if (await (isWorkFolder ? holdsAnything(target) : exists(target))) return refused('directory_exists');
      const args = ['clone', '--quiet', '--', repositoryAddressOf(repository, base), resolved.path];
      const run = await runGit(
        { ...parts, commands: place.commands },
        { args, cwd: place.root, token, seconds, signal },
      );
      if (run.exitCode === 0) return done({ directory, output: run.output });
      if (run.cancelled || run.timedOut) await removeHalfClone(target, isWorkFolder);
      return gitFailure(run);
    } finally {
      targetsUnderWay.delete(target);
    }
  });
}

const holdsAnything = async (path: string) => (await readdir(path)).length > 0;

const exists = async (path: string) => (await lstat(path).catch(nullIfMissing)) !== null;

/**
 * Git tidies up by itself unless it was killed outright, as always on Windows, or had begun to check files out. What
 * it leaves would refuse every further try. Nothing was in the target before the clone.
 */
async function removeHalfClone(target: string, isWorkFolder: boolean): Promise<void> {
  try {
    if (!(await exists(join(target, GIT_FOLDER)))) return;
    const made = isWorkFolder ? (await readdir(target)).map((name) => join(target, name)) : [target];
    for (const path of made) await rm(path, { recursive: true, force: true, maxRetries: 5 });
  } catch (error) {
    console.warn('[git_clone] what a stopped clone made was not removed', error);
  }
}
