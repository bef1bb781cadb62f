/*
 * Reads the person's own GitHub accounts with TanStack Query and returns them as a `Read`, with
 * fixed words for a failure. Components that use the hook share one cache entry through the
 * constant key.
 */
import { useQuery } from '@tanstack/react-query';
import {
  GITHUB_ACCOUNT_WORDS,
  type GitHubAccount,
  readOwnGitHubAccounts,
} from '@velmora/core/ai-agent/environments/github-accounts';
import { readOf, type Read } from '@velmora/core/async/read';
import { useHttpClient } from '../../http/http-client-context';

export const OWN_GITHUB_ACCOUNTS_KEY = ['ai-agent', 'own-github-accounts'] as const;

export function useOwnGitHubAccounts(): Read<readonly GitHubAccount[]> {
  const http = useHttpClient();
  const accounts = useQuery({
    queryKey: OWN_GITHUB_ACCOUNTS_KEY,
    queryFn: () => readOwnGitHubAccounts(http),
  });
  return readOf(accounts, GITHUB_ACCOUNT_WORDS.notRead);
}
