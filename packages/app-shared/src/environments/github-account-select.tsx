/*
 * Offers the GitHub accounts in a select, with an additional first item for no account.
 */
import {
  GITHUB_ACCOUNT_WORDS,
  type GitHubAccount,
  gitHubAccountLabel,
} from '@velmora/core/ai-agent/environments/github-accounts';
import { mapRead, type Read } from '@velmora/core/async/read';
import { SelectGroup } from '@velmora/ui/form/select/select-group';

export interface GitHubAccountSelectProps {
  accounts: Read<readonly GitHubAccount[]>;
  /** The label of the first item, which picks no account. */
  noneLabel: string;
  value: string | null;
  /**
   * Gets null when the first item is picked, never an empty string.
   */
  onChange(id: string | null): void;
  disabled?: boolean;
  testId?: string;
}

export function GitHubAccountSelect({
  accounts,
  noneLabel,
  value,
  onChange,
  disabled,
  testId,
}: GitHubAccountSelectProps) {
  // The select works with strings, so no account is `''` inside it and `null` outside. Picking the
  // first item gives `''`, which is falsy and becomes `null`; an account with the id `a1` stays
  // `'a1'`.
  return (
    <SelectGroup
      aria-label={GITHUB_ACCOUNT_WORDS.gitHubAccount}
      data-test={testId}
      options={mapRead(accounts, (known) => [
        { value: '', label: noneLabel },
        ...known.map((account) => ({ value: account.id, label: gitHubAccountLabel(account) })),
      ])}
      value={value ?? ''}
      onChange={(picked) => onChange(picked ? String(picked) : null)}
      disabled={disabled}
    />
  );
}
