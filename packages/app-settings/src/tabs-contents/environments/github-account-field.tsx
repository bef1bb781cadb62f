/*
 * Shows the choice of a GitHub account under a label, with the accounts that useOwnGitHubAccounts
 * reads. The chosen id is held by the caller, and an empty list adds the line for connecting
 * GitHub.
 */
import { ConnectGitHubLine } from '@velmora/app-shared/environments/connect-github-line';
import { GitHubAccountSelect } from '@velmora/app-shared/environments/github-account-select';
import { ENVIRONMENT_FORM_WORDS } from '@velmora/core/ai-agent/environments/environment-edit';
import { GITHUB_ACCOUNT_WORDS } from '@velmora/core/ai-agent/environments/github-accounts';
import { isReadEmpty, rowsOf } from '@velmora/core/async/read';
import { useOwnGitHubAccounts } from '@velmora/hooks/ai-agent/environments/use-own-github-accounts';
import { Label } from '@velmora/ui/form/label';

export interface GitHubAccountFieldProps {
  value: string | null;
  onChange(id: string | null): void;
}

/** The account with which a Cloud Environment pushes. */
export function GitHubAccountField({ value, onChange }: GitHubAccountFieldProps) {
  // An id that is not among the rows is shown as null, but onChange is not called for that: with
  // rows a and b, a value of c stays c for the caller.
  const accounts = useOwnGitHubAccounts();
  return (
    <Label label={GITHUB_ACCOUNT_WORDS.gitHubAccount}>
      <GitHubAccountSelect
        accounts={accounts}
        noneLabel={ENVIRONMENT_FORM_WORDS.noGitHubAccount}
        value={rowsOf(accounts).some(({ id }) => id === value) ? value : null}
        onChange={onChange}
      />
      {isReadEmpty(accounts) && <ConnectGitHubLine />}
    </Label>
  );
}
