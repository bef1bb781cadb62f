import { execFile } from 'node:child_process';
import { GIT_VARIABLES } from './git-server';

/** A commit as the site's tables hold it: with all of its files, by path. */
export interface Commit {
  message: string;
  author: string;
  /** ISO 8601. */
  at: string;
  files: Record<string, string>;
}

/**
 * Writes a branch's whole history into a bare repository. The same commits always get the same ids, so a longer history
 * moves the branch forward. Rejects with git's message if the branch has commits that this history lacks.
 */
export function importCommits(
  repositoryFolder: string,
  branch: string,
  commits: readonly Commit[],
): Promise<void> {
  const stream = commits.flatMap(({ message, author, at, files }) => [
    `commit refs/heads/${branch}`,
    `committer ${author.replace(/[<>\n]/g, '')} <git@practice.example> ${Math.floor(Date.parse(at) / 1000)} +0800`,
    dataOf(message),
    'deleteall',
    ...Object.entries(files).flatMap(([path, text]) => [
      `M 100644 inline ${JSON.stringify(path)}`,
      dataOf(text),
    ]),
  ]);
  return new Promise((resolve, reject) => {
    const options = { cwd: repositoryFolder, env: GIT_VARIABLES };
    const git = execFile('git', ['fast-import', '--quiet'], options, (error, _, said) =>
      error ? reject(new Error(said.trim() || error.message)) : resolve(),
    );
    git.stdin?.on('error', () => {}).end(`${stream.join('\n')}\n`);
  });
}

const dataOf = (text: string) => `data ${Buffer.byteLength(text)}\n${text}`;
