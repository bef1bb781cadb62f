import * as v from 'valibot';
import { call, endpoint, idAsText, numberAsText, rowsOf } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';

export const OWN_GITHUB_ACCOUNTS_ADDRESS = '/ai-agent/api/github-accounts';

/** The settings tab on which a GitHub account is connected. */
export const CREDENTIALS_TAB_PATH = '/settings/credentials';

/** The texts of every menu in which a GitHub account is chosen. */
export const GITHUB_ACCOUNT_WORDS = {
  gitHubAccount: 'GitHub 帳號',
  reconnectNeeded: '（需要重新連結）',
  notRead: '讀不到你的 GitHub 帳號。',
  connectFirst: '先在「憑證」連結 GitHub。',
  toCredentials: '前往「憑證」',
} as const;

/** The dialog that opens at the first push of a Cloud Environment without a GitHub account. */
export const PICK_GITHUB_ACCOUNT_WORDS = {
  title: '選擇 GitHub 帳號',
  note: '這個環境還沒有 GitHub 帳號。Push 會以你選的帳號推送到 GitHub，之後這個環境都用它。',
  cancel: '取消',
} as const;

const accountShape = v.object({ id: idAsText, name: v.string(), status: v.nullish(v.string(), '') });
const repositoryShape = v.object({ full_name: v.string(), private: v.fallback(v.boolean(), false) });

export type GitHubAccount = v.InferOutput<typeof accountShape>;
export type GitHubRepository = v.InferOutput<typeof repositoryShape>;

export const gitHubEndpoints = {
  ownAccounts: endpoint({
    method: 'GET',
    path: OWN_GITHUB_ACCOUNTS_ADDRESS,
    answer: v.object({ data: rowsOf(accountShape) }),
  }),
  /** Pages count from 1. If GitHub refuses the account, the site responds with 409 and a `message` for the person. */
  repositories: endpoint({
    method: 'GET',
    path: `${OWN_GITHUB_ACCOUNTS_ADDRESS}/:credentialId/repositories`,
    query: v.object({ page: numberAsText }),
    answer: v.object({ data: rowsOf(repositoryShape), more: v.fallback(v.boolean(), false) }),
  }),
};

export async function readOwnGitHubAccounts(http: HttpClient): Promise<GitHubAccount[]> {
  return (await call(http, gitHubEndpoints.ownAccounts)).data;
}

export async function readGitHubRepositories(
  http: HttpClient,
  credentialId: string,
  page: number,
): Promise<{ repositories: GitHubRepository[]; more: boolean }> {
  const { data, more } = await call(http, gitHubEndpoints.repositories, {
    params: { credentialId },
    query: { page },
  });
  return { repositories: data, more };
}

export function gitHubAccountLabel({ name, status }: GitHubAccount): string {
  return status === 'reconnect_needed' ? name + GITHUB_ACCOUNT_WORDS.reconnectNeeded : name;
}
