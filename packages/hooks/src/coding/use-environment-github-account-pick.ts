import { saveEnvironmentGitHubAccount } from '@velmora/core/coding/environment-requests';
import { GIT_STEP_WORDS } from '@velmora/core/coding/git-step-words';
import { useHttpClient } from '../http/http-client-context';
import { useLatest } from '../shared/use-latest';
import type { AccountQuestion } from './use-folder-git-steps';
import type { ShowNotice } from './use-git-step-taking';

/**
 * Returns the function that saves an account and then pushes with it, unless the person has closed the question
 * meanwhile. It resolves to whether the account was saved.
 */
export function useEnvironmentGitHubAccountPick(
  environmentId: string,
  showNotice: ShowNotice,
  question: AccountQuestion,
) {
  const http = useHttpClient();
  const latestQuestion = useLatest(question);

  return async function pickAccount(credentialId: string): Promise<boolean> {
    const saved = await saveEnvironmentGitHubAccount(http, environmentId, credentialId);
    if (!saved.ok) {
      showNotice({ title: saved.refusal ?? GIT_STEP_WORDS.accountNotSaved, tone: 'warning' });
      return false;
    }
    const { asked, close, pushAgain } = latestQuestion.read();
    if (asked === question.asked) {
      close();
      void pushAgain();
    }
    return true;
  };
}
