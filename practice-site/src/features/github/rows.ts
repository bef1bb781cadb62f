import type { Commit } from '../../github/import-commits';

declare module '../../kit/feature' {
  interface SiteRows {
    gitHubRepositories: GitHubRepositoryRow;
  }
}

export interface GitHubRepositoryRow {
  /** "owner/name". */
  id: string;
  isPrivate: boolean;
  /** The accounts that may read it and push to it. */
  logins: string[];
  /** What `main` holds when the repository is first made. */
  commits: Commit[];
}
