/*
 * Joins the account select and the repository list around one pick, which the caller owns. The
 * accounts are read here and the choice is written into `gitHub`; once an account is set, its
 * repositories are listed below. A picked folder turns the section off, and people without an
 * account get a link in place of a list.
 */
import { ENVIRONMENT_CREATE_WORDS as WORDS } from '@velmora/core/ai-agent/environments/create/environment-create-words';
import { isReadEmpty } from '@velmora/core/async/read';
import type { EnvironmentGitHubPick } from '@velmora/hooks/ai-agent/environments/create/use-environment-github-pick';
import { useOwnGitHubAccounts } from '@velmora/hooks/ai-agent/environments/use-own-github-accounts';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { ConnectGitHubLine } from './connect-github-line';
import { ErrorLine } from './error-line';
import { GitHubAccountSelect } from './github-account-select';
import { RepositoryList } from './repository-list';

export interface EnvironmentGitHubStartProps {
  gitHub: EnvironmentGitHubPick;
  /**
   * Comes from the form's own checks, for example when an account is picked but no repository.
   */
  repositoryError: string | null;
}

/** Picks the repository to clone into a new Environment. */
export function EnvironmentGitHubStart({ gitHub, repositoryError }: EnvironmentGitHubStartProps) {
  // Read once for two uses: the items of the select, and the decision whether the connect line is
  // needed.
  const accounts = useOwnGitHubAccounts();
  const { mayStartFromGitHub, account } = gitHub;
  // The reason from the hook comes first, and the picked folder counts only when there is no
  // other. Any reason disables the select and is its tooltip. The list below has the account as
  // its `key`, so another account starts with a new list and not with the rows and scroll position
  // of the last one.
  const blockedBy = gitHub.blockedBy ?? (mayStartFromGitHub ? null : WORDS.folderPicked);

  return (
    <Label label={WORDS.gitHub}>
      <StatusText size="xs">{WORDS.gitHubNote}</StatusText>
      <DisabledTooltip content={blockedBy} className="block">
        <GitHubAccountSelect
          testId="environment-create-github-account"
          accounts={accounts}
          noneLabel={WORDS.noGitHubAccount}
          value={account}
          onChange={gitHub.setAccount}
          disabled={blockedBy !== null}
        />
      </DisabledTooltip>
      {!mayStartFromGitHub && (
        <StatusText size="xs" data-test="environment-create-github-off">
          {WORDS.folderPicked}
        </StatusText>
      )}
      {mayStartFromGitHub && isReadEmpty(accounts) && (
        <ConnectGitHubLine testId="environment-create-github-connect" />
      )}
      {mayStartFromGitHub && account !== null && (
        <RepositoryList key={account} gitHub={gitHub} credentialId={account} />
      )}
      <ErrorLine words={repositoryError} testId="environment-create-repository-error" />
    </Label>
  );
}
