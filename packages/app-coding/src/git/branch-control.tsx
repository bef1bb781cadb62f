/*
 * Draws a menu button with the branch of a folder, and a dialog that asks for the name of a new
 * branch. The branches are read here, but switching and creating go through the `steps` from the
 * parent, which also tell what is running and what is blocked. The only state kept here is whether
 * the dialog is open.
 */
import { cn } from '@velmora/core/look/cn';
import { GIT_STEP_WORDS as WORDS } from '@velmora/core/coding/git-step-words';
import { localFolderReasonWords } from '@velmora/core/coding/local-folder-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useFolderBranches } from '@velmora/hooks/coding/use-folder-branches';
import type { FolderGitSteps } from '@velmora/hooks/coding/use-folder-git-steps';
import { Icon } from '@velmora/ui/button/icon';
import { ChoiceMenu } from '@velmora/ui/menu/choice-menu';
import { TextQuestionDialog } from '@velmora/ui/modal/text-question-dialog';
import { Spinner } from '@velmora/ui/status/spinner';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { useState } from 'react';

/**
 * `min-w-0` lets the button shrink below the width of its text, without which a long branch name
 * would not be truncated.
 */
const TRIGGER_CLASS =
  'flex h-7 min-w-0 cursor-pointer items-center gap-1.5 rounded-md border border-edge px-2 text-xs transition-colors not-disabled:hover:bg-surface-hover disabled:cursor-not-allowed disabled:opacity-50';

/** Shows the current branch of the folder, and lets the person switch to another one or create one. */
export function BranchControl({ folder, steps }: { folder: LocalFolderPlace; steps: FolderGitSteps }) {
  const { branches, refusal } = useFolderBranches(folder);
  const [isNaming, setNaming] = useState(false);
  // `blockedBy` has three uses below: the tooltip of the disabled menu, the menu's key, and the
  // reason why the dialog cannot be confirmed.
  const { doing, offered, blockedBy } = steps;
  // A refusal wins over a branch name. Without a current branch, the place where HEAD is detached
  // is shown instead.
  const words = refusal ? localFolderReasonWords(refusal) : (branches?.current ?? branches?.detachedAt ?? '');

  /** A name that was refused stays in the dialog, so that it can be corrected. */
  async function makeBranch(name: string | null): Promise<void> {
    // Null means that the person cancelled, so the dialog closes and no step runs. With a name, it
    // closes only if the step resolves to true.
    if (name === null || (await steps.makeBranch(name))) setNaming(false);
  }

  // Nothing is drawn until the first read brings branches or a refusal. Choosing the current
  // branch again starts no step. The dialog stands beside the menu, so a new key on the menu does
  // not take away a name that is being typed.
  return (
    <>
      {(branches || refusal) && (
        <DisabledTooltip content={blockedBy} className="flex max-w-full self-start">
          <ChoiceMenu
            // The key makes an open menu close when the device goes offline.
            key={blockedBy}
            label={`${WORDS.branch}：${words}`}
            tooltip={blockedBy === null ? WORDS.switchBranch : undefined}
            disabled={!offered.changing || refusal !== null}
            value={branches?.current}
            choices={branches?.branches.map((name) => ({ value: name, label: name })) ?? []}
            onValueChange={(name) => name !== branches?.current && void steps.switchBranch(name)}
            footer={{ label: WORDS.makeBranchEntry, onSelect: () => setNaming(true) }}
            // The menu is wide, because long names often differ only at their ends.
            contentClassName="w-max max-w-[min(40rem,var(--radix-popper-available-width))] min-w-64"
            align="start"
            triggerClassName={TRIGGER_CLASS}
            trigger={
              <>
                {doing === 'switch' || doing === 'make' ? (
                  <Spinner size="3.5" tone="quiet" />
                ) : (
                  <Icon name="merge" className="shrink-0 text-sm" />
                )}
                <span data-test="branch-name" className={cn('truncate', !refusal && 'font-mono')}>
                  {toVisibleText(words)}
                </span>
              </>
            }
          />
        </DisabledTooltip>
      )}
      {isNaming && (
        <TextQuestionDialog
          title={WORDS.makeBranch}
          placeholder={WORDS.branchName}
          testId="make-branch"
          confirmBlockedBy={blockedBy}
          saving={doing === 'make'}
          onAnswer={(name) => void makeBranch(name)}
        />
      )}
    </>
  );
}
