import { randomBytes } from 'node:crypto';
import { existsSync, mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type GitServer, startGitServer } from '../../github/git-server';
import { type Commit, importCommits } from '../../github/import-commits';
import type { Site } from '../../kit/site';
import { GITHUB_ACCOUNT, type CredentialRow } from '../credentials/credential-kind';

declare module '../../kit/feature' {
  interface SiteRows {
    gitHubRepositories: GitHubRepositoryRow;
  }
}

interface GitHubRepositoryRow {
  /** "owner/name". */
  id: string;
  isPrivate: boolean;
  /** The accounts that may read it and push to it. */
  logins: string[];
  /** What `main` holds when the repository is first made. */
  commits: Commit[];
}

/** The site's GitHub: `site.services.gitHub`. Its git server starts on first use, and ends with the site. */
export interface GitHub {
  /** The value for the option `gitHubBase` of the program, which then clones the repositories of this site. */
  address(): Promise<string>;
  /** The folder of a bare repository, in which a test may look at what was pushed. */
  folderOf(repository: string): Promise<string>;
  /** The accounts that a person has connected. */
  accountsOf(personId: string): CredentialRow[];
  accountOf(personId: string, id: string): CredentialRow | undefined;
  repositoriesOf(account: CredentialRow): GitHubRepositoryRow[];
  /** Whether the account is connected and may use the repository. */
  reaches(account: CredentialRow | undefined, repository: string): boolean;
  /** Runs `work` with a Clone Token, which only reads this one repository and only until the work ends. */
  withCloneToken<Result>(repository: string, work: (token: string) => Promise<Result>): Promise<Result>;
  /** Rejects with git's message if the branch on GitHub has commits that are not among these. */
  push(repository: string, branch: string, commits: readonly Commit[]): Promise<void>;
}

export function createGitHub(site: Site): GitHub {
  const { tables } = site;
  const repositoryOfToken = new Map<string, string>();
  const folders = new Map<string, Promise<string>>();
  let started: Promise<{ server: GitServer; folder: string }> | undefined;

  /**
   * Nobody has a password on this site. So when a person uses git, `token` is the login of their connected account. For
   * the program it is a Clone Token.
   */
  function allows({
    token,
    repository,
    writes,
  }: {
    token: string | null;
    repository: string;
    writes: boolean;
  }) {
    const row = tables.gitHubRepositories.get(repository);
    if (!row) return false;
    if (row.logins.includes(token ?? '')) return true;
    return !writes && (!row.isPrivate || repositoryOfToken.get(token ?? '') === repository);
  }

  async function start() {
    const folder = site.keptFolder
      ? join(site.keptFolder, 'github')
      : mkdtempSync(join(tmpdir(), 'velmora-github-'));
    // A clone remembers the address of its origin, so a site that keeps its data uses the same port at each start if it
    // can.
    const port = site.keptFolder ? Number(new URL(site.address).port) + 1 : 0;
    const options = { folder, allows, forOneUser: site.keptFolder !== null };
    const server = await startGitServer({ ...options, port }).catch(() => startGitServer(options));
    const stop = () => {
      void server.close();
      // Git may still be writing a repository there.
      const made = Promise.allSettled(folders.values());
      if (!site.keptFolder)
        site.run(() => made.then(() => rm(folder, { recursive: true, force: true, maxRetries: 3 })));
    };
    if (site.closing.aborted) stop();
    else site.closing.addEventListener('abort', stop);
    return { server, folder };
  }

  async function make(repository: string): Promise<string> {
    const { server, folder } = await (started ??= start());
    const path = join(folder, `${repository}.git`);
    if (existsSync(path)) return path;
    await server.makeRepository(repository);
    await importCommits(path, 'main', tables.gitHubRepositories.get(repository)?.commits ?? []);
    return path;
  }

  const gitHub: GitHub = {
    async address() {
      const { server } = await (started ??= start());
      await Promise.all(tables.gitHubRepositories.all().map(({ id }) => gitHub.folderOf(id)));
      return server.address;
    },
    folderOf(repository) {
      if (!folders.has(repository)) folders.set(repository, make(repository));
      return folders.get(repository)!;
    },
    accountsOf: (ownerId) => tables.credentials.where({ ownerId, type: GITHUB_ACCOUNT }),
    accountOf: (ownerId, id) => tables.credentials.find({ id, ownerId, type: GITHUB_ACCOUNT }),
    repositoriesOf: ({ login = '' }) =>
      tables.gitHubRepositories.all().filter(({ logins }) => logins.includes(login)),
    reaches: (account, repository) =>
      account?.status === 'connected' && gitHub.repositoriesOf(account).some(({ id }) => id === repository),
    async withCloneToken(repository, work) {
      await gitHub.folderOf(repository);
      const token = `clone_${randomBytes(20).toString('hex')}`;
      repositoryOfToken.set(token, repository);
      return work(token).finally(() => repositoryOfToken.delete(token));
    },
    push: async (repository, branch, commits) =>
      importCommits(await gitHub.folderOf(repository), branch, commits),
  };
  return gitHub;
}
