import { GIT_STEP_WORDS } from '@velmora/core/coding/git-step-words';
import { type FolderChange, pathsOfChanges } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { atPress } from '@velmora/core/web/press/at-press';
import { useState } from 'react';
import { type ShowNotice, type StepTaker, type StepUnderWay, useGitStepTaking } from './use-git-step-taking';

/** The question with which GitHub account a Cloud Environment should push. */
export interface AccountQuestion {
  /** Another object each time that it is asked, and `null` while it is closed. */
  asked: object | null;
  close(): void;
  pushAgain(): Promise<boolean>;
}

/** Each function resolves to whether the git action succeeded. */
export interface FolderGitSteps extends Omit<StepTaker, 'take'> {
  switchBranch(name: string): Promise<boolean>;
  makeBranch(name: string): Promise<boolean>;
  /** `shown` are the changes that the person sees. */
  commit(message: string, shown: readonly FolderChange[]): Promise<boolean>;
  push(): Promise<boolean>;
  accountQuestion: AccountQuestion;
}

/** Shared by the branch line and the buttons, so that only one git action runs at a time. */
export function useFolderGitSteps(
  folder: LocalFolderPlace,
  underWay: StepUnderWay,
  showNotice: ShowNotice,
): FolderGitSteps {
  const { take, ...taker } = useGitStepTaking(underWay, showNotice);
  const [asked, setAsked] = useState<object | null>(null);

  const push = () => {
    const press = atPress();
    return take('push', {
      work: (actions) => actions.push(folder),
      doneWords: GIT_STEP_WORDS.pushed,
      handled: {
        no_github_account() {
          press.ifStillWaiting(() => setAsked({}));
          return press.isStillWaiting();
        },
      },
    });
  };

  return {
    ...taker,
    switchBranch: (name) => take('switch', { work: (actions) => actions.switchBranch(folder, name) }),
    makeBranch: (name) => take('make', { work: (actions) => actions.makeBranch(folder, name) }),
    commit: (message, shown) =>
      take('commit', {
        work: (actions) => actions.commitAll(folder, message, pathsOfChanges(shown)),
        doneWords: GIT_STEP_WORDS.committed,
      }),
    push,
    accountQuestion: { asked, close: () => setAsked(null), pushAgain: push },
  };
}
