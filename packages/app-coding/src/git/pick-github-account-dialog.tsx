/*
 * Asks which of the person's own GitHub accounts to use, and hands the chosen id to the parent to
 * be saved. While the accounts are being read a spinner is shown, and an empty list leads to a
 * line for connecting an account. Saving and closing are both left to the parent.
 */
import { ConnectGitHubLine } from '@velmora/app-shared/environments/connect-github-line';
import {
  gitHubAccountLabel,
  PICK_GITHUB_ACCOUNT_WORDS as WORDS,
} from '@velmora/core/ai-agent/environments/github-accounts';
import { isReadEmpty, rowsOf } from '@velmora/core/async/read';
import { useOwnGitHubAccounts } from '@velmora/hooks/ai-agent/environments/use-own-github-accounts';
import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { Spinner } from '@velmora/ui/status/spinner';
import { useState } from 'react';
import { StepButton } from './step-button';

export interface PickGitHubAccountDialogProps {
  blockedBy?: string | null;
  /** Resolves to whether the choice was saved. */
  onPick(credentialId: string): Promise<boolean>;
  onClose(): void;
}

/** Opened by the first Push of a Cloud Environment without a GitHub account. */
export function PickGitHubAccountDialog({ blockedBy = null, onPick, onClose }: PickGitHubAccountDialogProps) {
  const accounts = useOwnGitHubAccounts();
  // Holds an id and not just a flag, because one row shows the spinner while the others are only
  // disabled. If 'a' is being saved, row 'a' is busy, and neither 'a' nor 'b' can be pressed.
  const [savingId, setSavingId] = useState<string | null>(null);

  async function pick(id: string): Promise<void> {
    setSavingId(id);
    // Only a failed save frees the rows for another try. After a good one they stay disabled until
    // the parent removes the dialog, so a second account cannot be picked in between.
    if (!(await onPick(id))) setSavingId(null);
  }

  return (
    <ModalShell
      title={WORDS.title}
      widthClass="max-w-md"
      onClose={onClose}
      footer={
        <Button variant="quiet" data-test="pick-github-account-cancel" onClick={() => onClose()}>
          {WORDS.cancel}
        </Button>
      }
    >
      <div data-test="pick-github-account" className="flex flex-col gap-2">
        <p className="mb-1">{WORDS.note}</p>
        <ReadFailed read={accounts} />
        {accounts.state === 'reading' && (
          <div role="status" aria-label="載入中" className="flex">
            <Spinner size="4" tone="quiet" />
          </div>
        )}
        {isReadEmpty(accounts) && (
          <ConnectGitHubLine testId="pick-github-account-connect" onFollow={onClose} />
        )}
        {rowsOf(accounts).map((account) => (
          <StepButton
            key={account.id}
            data-test="pick-github-account-option"
            className="w-full"
            blockedBy={blockedBy}
            isBusy={savingId === account.id}
            disabled={savingId !== null || blockedBy !== null}
            onClick={() => void pick(account.id)}
          >
            {gitHubAccountLabel(account)}
          </StepButton>
        ))}
      </div>
    </ModalShell>
  );
}
