import * as v from 'valibot';
import { call, endpoint, idAsText } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { failureOf, mayHaveBeenDone } from '../../http/request-failures';

const infoShape = v.object({
  email: v.string(),
  /** The projects that the person must leave before they can delete their account. */
  projects: v.array(v.object({ id: idAsText, name: v.string() })),
  has_paid_plan: v.fallback(v.boolean(), false),
  app_store_renews: v.fallback(v.boolean(), false),
});

export type AccountDeletionInfo = v.InferOutput<typeof infoShape>;

export const accountDeletionEndpoints = {
  read: endpoint({ method: 'GET', path: '/settings/api/account-deletion', answer: infoShape }),
  remove: endpoint({
    method: 'DELETE',
    path: '/settings/api/account',
    body: v.object({ email: v.string() }),
    whenLost: 'if-missing',
    answer: 'none',
  }),
};

export const readAccountDeletion = (http: HttpClient) => call(http, accountDeletionEndpoints.read);

/**
 * Returns the function that deletes the account, and that can be called again after a failure. If an earlier call got no
 * response, a refused sign-in means that the account no longer exists.
 */
export function ownAccountDeletion(http: HttpClient): (email: string) => Promise<void> {
  let mayBeDeleted = false;
  return (email) =>
    deleteOwnAccount(http, email).catch((error: unknown) => {
      if (mayBeDeleted && failureOf(error)?.status === 401) return;
      mayBeDeleted ||= mayHaveBeenDone(error);
      throw error;
    });
}

/**
 * The tokens become invalid, so a 401 means that the account was deleted, and must not ask the person to sign in again.
 */
async function deleteOwnAccount(http: HttpClient, email: string): Promise<void> {
  // This renews the token if necessary, so that it is still valid for the deletion.
  await readAccountDeletion(http);
  await call(http, accountDeletionEndpoints.remove, {
    body: { email },
    renews: false,
    look: () =>
      call(http, accountDeletionEndpoints.read, { renews: false }).then(
        () => false,
        (error: unknown) => failureOf(error)?.status === 401,
      ),
  });
}

export const deleteEmailMatches = (typed: string, email: string) =>
  typed.trim().toLowerCase() === email.toLowerCase();

export const DELETE_ACCOUNT_LABEL = '刪除帳號';
export const DELETE_ACCOUNT_CONFIRM_LABEL = '永久刪除帳號';
export const DELETE_ACCOUNT_WARNING =
  '刪除帳號之後，你的帳號，以及你私人的工作流、AI Agent、技能、MCP、憑證、聊天頻道、文件、資料表、媒體與 AI 對話都會永久刪除，不能復原。你在別人的資料表與文件裡寫下的內容會留下。';
export const DELETE_ACCOUNT_LOAD_FAILED = '讀取帳號資料失敗，請重新整理再試一次。';
export const DELETE_ACCOUNT_FAILED = '刪除帳號失敗';

export const deleteAccountTypeLine = (email: string) => `要繼續，請輸入你的電子郵件「${email}」。`;
