import { lstat, mkdir, mkdtemp, readdir, rm } from 'node:fs/promises';
import { basename, dirname, join, sep } from 'node:path';
import { repositoryAddressOf } from '@velmora/core/work-folder/github-repository';
import { nullIfMissing } from '../../files/file-errors';
import { renameWhenFree } from '../../files/when-free';
import { done, refused } from '../../signed-requests/request-answers';
import { createGit } from '../git/create-git';
import { entersGitFolder } from '../git/git-folder';
import { startFiltersOutside, hooksToTurnOff, hookTurnedOff, LIST_SETTINGS } from '../git/repository-filters';
import { type FolderPlace, GIT_FOLDER, passesGitFolder } from '../places/folder-place';
import { folderKind } from '../runner/folder-kind';
import { atThisAddress } from './clone-token';
import { gitFailure, type GitHubParts, type GitRun, runGit } from './run-git';

const CLONE_SECONDS = 600;

/** Clones a GitHub repository into a new folder, or into the Work Folder itself if that is empty. */
export function createGitClone(parts: GitHubParts & { rename?: typeof renameWhenFree }) {
  const { base, seconds = CLONE_SECONDS, rename = renameWhenFree } = parts;
  const git = createGit(parts);
  /** A stopped clone removes its target folder, so two clones must not have the same one. */
  const targetsUnderWay = new Set<string>();

  /**
   * Clones into a new folder in the place's root. The files are checked out in a second step, in which the person's
   * filters start outside the folder. A filter such as `python -m …` would otherwise load code of the repository, which
   * could read the token. The settings can only be listed after the first step, because some of them apply only to one
   * folder, address or branch.
   */
  async function cloneThenCheckOut(
    place: FolderPlace,
    folder: string,
    address: string,
    token: string,
    signal: AbortSignal,
  ): Promise<GitRun> {
    const endsAt = parts.host.timers.now() + seconds * 1000;
    const run = (...args: string[]) =>
      runGit(
        { ...parts, commands: place.commands },
        {
          args: [...atThisAddress(address), ...args],
          cwd: place.root,
          token,
          seconds: (endsAt - parts.host.timers.now()) / 1000,
          signal,
        },
      );
    const cloned = await run('clone', '--quiet', '--no-checkout', '--', address, folder);
    if (cloned.exitCode !== 0) return cloned;
    const commit = await git.run(place, ['rev-parse', '--verify', '--quiet', 'HEAD'], { folder });
    if (commit.ok && commit.value.code !== 0) return cloned;
    const listed = await git.run(place, LIST_SETTINGS, { folder });
    if (!listed.ok) return { ...cloned, exitCode: null, timedOut: true };
    const settings = listed.value.stdout.toString();
    const programs = [
      ...startFiltersOutside(settings, false),
      ...hooksToTurnOff(settings).flatMap(hookTurnedOff),
    ];
    // As in a plain clone, submodules stay empty, even if the person's settings say otherwise for other commands.
    const filled = await run(...programs, '-C', folder, 'checkout', '--quiet', '--no-recurse-submodules');
    return { ...filled, output: cloned.output + filled.output };
  }

  return folderKind('git_clone', async ({ repository, directory: asked, token }, place, signal) => {
    const directory = asked || repository.slice(repository.indexOf('/') + 1);
    const resolved = await place.resolveInside(directory, { mustExist: false });
    if (!resolved.ok) return refused(resolved.reason);
    const target = place.fileSystemPath(resolved.path);
    if (await entersGitFolder(git, place, resolved.path)) {
      // This includes a repository that is already there, because git's own files lie below its folder.
      const isRepository = !passesGitFolder(place.relativeOf(resolved.path)) && (await exists(target));
      return refused(isRepository ? 'directory_exists' : 'git_folder');
    }

    const cloneIn = (cwd: string, name: string) =>
      cloneThenCheckOut({ ...place, root: cwd }, name, repositoryAddressOf(repository, base), token, signal);
    const answerOf = (run: GitRun) =>
      run.exitCode === 0 ? done({ directory, output: run.output }) : gitFailure(run);

    if (targetsUnderWay.has(target)) return refused('directory_exists');
    targetsUnderWay.add(target);
    try {
      const run =
        place.relativeOf(resolved.path) === ''
          ? await intoWorkFolder(target, (name) => cloneIn(place.root, name), rename)
          : await intoNewFolder(
              target,
              // Git must start in the folder that will contain the new one. Otherwise, if a folder on the way is
              // replaced with a link, git would write to another place, or delete what has the same name there.
              () => cloneIn(dirname(resolved.path), basename(resolved.path)),
              async () => {
                const now = await place.resolveInside(place.relativeOf(resolved.path), { mustExist: true });
                return now.ok && now.path === resolved.path;
              },
            );
      return run ? answerOf(run) : refused('directory_exists');
    } finally {
      targetsUnderWay.delete(target);
    }
  });
}

/** Returns null if the target already exists. */
async function intoNewFolder(
  target: string,
  clone: () => Promise<GitRun>,
  isStillInPlace: () => Promise<boolean>,
): Promise<GitRun | null> {
  if (await exists(target)) return null;
  await mkdir(dirname(target), { recursive: true });
  const run = await clone();
  // Git deletes an incomplete clone by itself, unless it was killed, as always on Windows, or had begun to check
  // files out. What is left would prevent every further try.
  const isStopped = (run.cancelled || run.timedOut) && run.exitCode !== 0;
  if (isStopped && (await exists(join(target, GIT_FOLDER))) && (await isStillInPlace())) await remove(target);
  return run;
}

/**
 * Git empties its target folder if a clone fails or is stopped, but the person may put files into the Work Folder at
 * any time. So git gets its own folder, whose entries are moved up at the end. Returns null if one of their names is
 * taken.
 */
async function intoWorkFolder(
  root: string,
  cloneTo: (relativePath: string) => Promise<GitRun>,
  rename: typeof renameWhenFree,
): Promise<GitRun | null> {
  if ((await readdir(root)).length > 0) return null;
  const staging = await mkdtemp(join(root, '.clone-'));
  try {
    const run = await cloneTo(basename(staging));
    return run.exitCode !== 0 || (await moveEntries(staging, root, rename)) ? run : null;
  } finally {
    await remove(staging);
  }
}

/**
 * Moves all entries or none. Returns false if one of their names is taken. If a move fails, the entries that were
 * already moved are removed, because a part of a repository looks like a complete one.
 */
async function moveEntries(from: string, to: string, rename: typeof renameWhenFree): Promise<boolean> {
  // Names are handled as bytes, because they need not be valid UTF-8.
  const names = await readdir(from, { encoding: 'buffer' });
  const pathIn = (folder: string, name: Buffer) => Buffer.concat([Buffer.from(folder + sep), name]);
  const moved: Buffer[] = [];
  try {
    for (const name of names) {
      const target = pathIn(to, name);
      const before = async () => {
        if (await exists(target)) throw new NameTaken();
      };
      await rename(pathIn(from, name), target, { before, longestWaitMs: LONGEST_WAIT_MS });
      moved.push(name);
    }
    return true;
  } catch (error) {
    const left: Buffer[] = [];
    for (const name of moved) if (!(await remove(pathIn(to, name)))) left.push(name);
    if (left.length > 0) throw new Error(partLeftBehind(left.map(String)), { cause: error });
    if (error instanceof NameTaken) return false;
    throw error;
  }
}

/** A virus scanner may check all files of a new repository, which takes time. */
const LONGEST_WAIT_MS = 5_120;

class NameTaken extends Error {}

const partLeftBehind = (names: readonly string[]) =>
  `儲存庫沒有複製完成，資料夾裡還留著它的一部分：${names.join('、')}。請先刪除，再試一次。`;

const exists = async (path: string | Buffer) => (await lstat(path).catch(nullIfMissing)) !== null;

/** Returns false if something could not be removed. */
const remove = (path: string | Buffer) =>
  rm(path, { recursive: true, force: true, maxRetries: 5 }).then(
    () => true,
    (error: unknown) => {
      console.warn('[git_clone] what a clone left behind was not removed', error);
      return false;
    },
  );
