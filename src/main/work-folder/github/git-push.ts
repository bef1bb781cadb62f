import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { gitHubRepositoryOf, repositoryAddressOf } from '@velmora/core/work-folder/github-repository';
import { done, failed, refused } from '../../signed-requests/request-answers';
import { createGit } from '../git/create-git';
import { GIT_FAILED, messageForAgent } from '../git/git-answer';
import { folderInside } from '../places/folder-inside';
import type { FolderPlace } from '../places/folder-place';
import { folderKind } from '../runner/folder-kind';
import { atThisAddress } from './clone-token';
import { gitFailure, type GitHubParts, type GitRun, runGit } from './run-git';

const PUSH_SECONDS = 120;
const READ_SECONDS = 15;

/**
 * Pushes a local branch to the GitHub repository that is the folder's `origin`. Never forces a push.
 *
 * The repository's settings can name programs that git runs during a push (a credential helper) and send the push to
 * another server (`pushInsteadOf`). Either would get the token. So the commands that read those settings have no
 * token, and the command with the token runs in an empty git folder of our own that only uses the repository's
 * objects.
 */
export function createGitPush(parts: GitHubParts) {
  const { base, seconds = PUSH_SECONDS } = parts;
  const repositories = createGit(parts);

  return folderKind('git_push', async ({ repository, branch, folder, token }, place, signal) => {
    const resolved = await folderInside(place, folder);
    if (!resolved.ok) return refused(resolved.reason);
    // Links among git's own files could lead to the branches of another repository, which may be private.
    const own = await repositories.repositoryOf({ ...place, root: resolved.path }, 'write');
    if (!own.ok)
      return own.reason === 'not_a_repository'
        ? refused('not_a_github_remote')
        : failed(own.reason, { message: messageForAgent(own) ?? '' });
    const git = { ...parts, commands: place.commands };
    const read = (...args: string[]) =>
      runGit(git, { args, cwd: resolved.path, seconds: READ_SECONDS, signal, isRead: true });

    const origin = await read('remote', 'get-url', 'origin');
    const named = origin.exitCode === 0 ? gitHubRepositoryOf(origin.printed, base) : null;
    if (named?.toLowerCase() !== repository.toLowerCase()) return refusalOf(origin, 'not_a_github_remote');

    if (branch.startsWith('-')) return refused('branch_not_found');
    const wellFormed = await read('check-ref-format', '--branch', branch);
    if (wellFormed.exitCode !== 0) return refusalOf(wellFormed, 'branch_not_found');
    const commit = await read('rev-parse', '--verify', '--quiet', `refs/heads/${branch}`);
    // An empty left side of the refspec would delete the branch on GitHub.
    if (commit.exitCode !== 0 || !/^[\da-f]{40,}$/.test(commit.printed))
      return refusalOf(commit, 'branch_not_found');

    const paths = await read(
      'rev-parse',
      '--path-format=absolute',
      '--git-path',
      'objects',
      '--git-path',
      'shallow',
    );
    const [objects, shallow] = paths.printed.split('\n');
    if (paths.exitCode !== 0 || !objects || !shallow) return gitFailure(paths);

    const address = repositoryAddressOf(repository, base);
    const pushed = await inEmptyGitFolder(place, (gitFolder) =>
      runGit(git, {
        args: [
          ...atThisAddress(address),
          'push',
          '--quiet',
          '--',
          address,
          `${commit.printed}:refs/heads/${branch}`,
        ],
        cwd: gitFolder,
        variables: {
          GIT_DIR: gitFolder,
          GIT_OBJECT_DIRECTORY: objects,
          GIT_SHALLOW_FILE: shallow,
          // `ABOUT_GITHUB` only matches git's English messages.
          LC_ALL: 'C',
        },
        token,
        seconds,
        signal,
      }),
    );
    const output = pushed.output.match(ABOUT_GITHUB)?.join('') ?? '';
    return pushed.exitCode === 0
      ? done({ branch, output })
      : gitFailure({ ...pushed, output: output || GIT_FAILED });
  });
}

/**
 * Matches the lines of the output that are about GitHub and the connection. Only these are returned to the agent. The
 * others are about the folder's objects, and git quotes what it cannot read there: in a folder that somebody sent, a
 * list of objects can be a link to any file of the person.
 */
const ABOUT_GITHUB =
  /^(?:remote: |hint: |To | ! \[|send-pack: |error: (?:failed to push|RPC failed)|fatal: (?:unable to access|repository|Authentication failed|could not read (?:Username|Password)|the remote end|unable to connect|protocol error))[^\n]*(?:\n|$)/gm;

/** A command that was stopped or never ran tells nothing about the repository. */
const refusalOf = (run: GitRun, reason: string) =>
  run.exitCode === null ? gitFailure(run) : refused(reason);

async function inEmptyGitFolder(
  place: FolderPlace,
  work: (gitFolder: string) => Promise<GitRun>,
): Promise<GitRun> {
  const scratch = await place.makeScratchFolder();
  try {
    // The minimum that git accepts as a repository.
    const folder = place.fileSystemPath(scratch.path);
    await mkdir(join(folder, 'refs'));
    await writeFile(join(folder, 'HEAD'), 'ref: refs/heads/main\n');
    await writeFile(join(folder, 'config'), '[core]\n\tbare = true\n');
    return await work(scratch.path);
  } finally {
    await scratch
      .remove()
      .catch((error: unknown) => console.warn('[git_push] a scratch folder was not removed', error));
  }
}
