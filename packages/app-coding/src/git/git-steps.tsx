/*
 * Lets the person commit the changes of a folder, push them and open the page for a pull request.
 * The message and the changes belong to the parent, and the steps come from a shared object that
 * also tells which one is running. A Push that needs a GitHub account raises a question in that
 * object, which is answered by the dialog at the end.
 */
import { GIT_STEP_WORDS as WORDS } from '@velmora/core/coding/git-step-words';
import { folderRefusalWords } from '@velmora/core/coding/local-folder-words';
import type { FolderChange } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useEnvironmentGitHubAccountPick } from '@velmora/hooks/coding/use-environment-github-account-pick';
import type { FolderGitSteps } from '@velmora/hooks/coding/use-folder-git-steps';
import type { ShowNotice } from '@velmora/hooks/coding/use-git-step-taking';
import { usePullRequestAddress } from '@velmora/hooks/coding/use-pull-request-address';
import { useLinkOpening } from '@velmora/hooks/platform/platform-context';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { PickGitHubAccountDialog } from './pick-github-account-dialog';
import { StepButton } from './step-button';

export interface GitStepsProps {
  folder: LocalFolderPlace;
  environmentId: string;
  steps: FolderGitSteps;
  changes: readonly FolderChange[];
  message: string;
  onMessageChange(message: string): void;
  /**
   * Called only after a commit that succeeded, so the parent can clear the message here without
   * losing one that was refused.
   */
  onCommitted(): void;
  showNotice: ShowNotice;
}

/** The Commit message, and the buttons Commit, Push and 建立 PR. */
export function GitSteps({
  folder,
  environmentId,
  steps,
  changes,
  message,
  onMessageChange,
  onCommitted,
  showNotice,
}: GitStepsProps) {
  const { doing, offered, blockedBy, accountQuestion } = steps;
  // The address is read before the click, so `openPullRequest` has no request of its own to wait
  // for.
  const address = usePullRequestAddress(folder);
  const linkOpening = useLinkOpening();
  const pickAccount = useEnvironmentGitHubAccountPick(environmentId, showNotice, accountQuestion);

  async function commit(): Promise<void> {
    // The step gets the list of changes from this render, which is the list the person sees.
    if (await steps.commit(message, changes)) onCommitted();
  }

  // A good answer opens the page and a refused one is told as a warning. With no answer yet, the
  // click does nothing.
  function openPullRequest(): void {
    const { answer } = address;
    if (answer?.ok) void linkOpening.open(answer.value);
    else if (answer) showNotice({ title: folderRefusalWords(answer), tone: 'warning' });
  }

  // `as const` keeps 'toolbar' a literal type. As a plain string it would not fit the button's
  // `size` when it is spread below.
  const button = { size: 'toolbar', blockedBy } as const;
  // The message is locked while any step runs, not only a commit. Commit also needs at least one
  // change, but Push does not, because commits may be waiting when the list is empty.
  return (
    <div data-test="git-steps" className="flex flex-col gap-2">
      <Textarea
        rows={2}
        aria-label={WORDS.message}
        placeholder={WORDS.message}
        className="text-xs"
        disabled={doing !== null}
        value={message}
        onChange={onMessageChange}
      />
      <div className="flex flex-wrap gap-2">
        <StepButton
          {...button}
          variant="primary"
          isBusy={doing === 'commit'}
          disabled={changes.length === 0 || !offered.changing}
          onClick={() => void commit()}
        >
          {WORDS.commit}
        </StepButton>
        <StepButton
          {...button}
          isBusy={doing === 'push'}
          disabled={!offered.changing}
          onClick={() => void steps.push()}
        >
          {WORDS.push}
        </StepButton>
        <StepButton
          {...button}
          isBusy={address.reading}
          disabled={!offered.pullRequest || address.reading}
          onClick={openPullRequest}
        >
          {WORDS.pullRequest}
        </StepButton>
      </div>
      {accountQuestion.asked && (
        <PickGitHubAccountDialog blockedBy={blockedBy} onPick={pickAccount} onClose={accountQuestion.close} />
      )}
    </div>
  );
}
