import { useQuery } from '@tanstack/react-query';
import {
  type GitHubAccount,
  readOwnGitHubAccounts,
} from '@velmora/core/ai-agent/environments/github-accounts';
import { useHttpClient } from '../../http/http-client-context';

export const OWN_GITHUB_ACCOUNTS_KEY = ['ai-agent', 'own-github-accounts'] as const;

const NO_ACCOUNTS: GitHubAccount[] = [];

/** `loaded` tells a person who has no account from a read that is still out or has failed. */
export function useOwnGitHubAccounts(): { accounts: GitHubAccount[]; loaded: boolean } {
  const http = useHttpClient();
  const { data } = useQuery({
    queryKey: OWN_GITHUB_ACCOUNTS_KEY,
    queryFn: () => readOwnGitHubAccounts(http),
  });
  return { accounts: data ?? NO_ACCOUNTS, loaded: data !== undefined };
}
