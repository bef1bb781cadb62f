import type { Commit } from '../../github/import-commits';

declare module '../../kit/feature' {
  interface SiteRows {
    gitHubAccounts: GitHubAccountRow;
    gitHubRepositories: GitHubRepositoryRow;
  }
}

/** A GitHub account that a person has connected. */
export interface GitHubAccountRow {
  id: string;
  personId: string;
  /** Its name on GitHub. */
  login: string;
  status: 'connected' | 'reconnect_needed';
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
