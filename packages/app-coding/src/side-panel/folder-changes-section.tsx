import { environmentOwner } from '@velmora/app-shared/ai-agent/conversation/send-box/ai-text-owner';
import { useLostPlaceOffer } from '@velmora/app-shared/conversation/send-box/use-lost-place-offer';
import { createUseKeptForPlace } from '@velmora/app-shared/conversation/send-box/use-kept-for-place';
import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useFolderChanges } from '@velmora/hooks/coding/use-folder-changes';
import { useFolderGitSteps } from '@velmora/hooks/coding/use-folder-git-steps';
import {
  createStepUnderWay,
  type ShowNotice,
  type StepUnderWay,
} from '@velmora/hooks/coding/use-git-step-taking';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useRef } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { BranchControl } from '../git/branch-control';
import { GitSteps } from '../git/git-steps';
import { ChangesCard } from './changes-card';

// The Commit message and the running git action are kept while the panel is closed, as it is in a small window that
// shows the chat. Otherwise the message would be lost, and a second Commit could start during a slow hook of the first.
const useKeptMessage = createUseKeptForPlace<StoreApi<string>>((message) => message.getState().trim() !== '');
const useKeptStepUnderWay = createUseKeptForPlace<StepUnderWay>(() => false);

/** The 變更 part: the branch, the changed files, and the git buttons. Its React key must be `place`. */
export function FolderChangesSection({
  place,
  folder,
  environment,
}: {
  /** The key for the stored Commit message and the running git command. */
  place: string;
  folder: LocalFolderPlace;
  environment: Environment;
}) {
  const changes = useFolderChanges(folder);
  const toast = useWorkspaceServices()?.toast;
  const dismissNotice = useRef<() => void>(undefined);
  const showNotice: ShowNotice = (notice) => {
    dismissNotice.current?.();
    // The many lines of a hook cannot be read in the few seconds for which a toast is normally shown.
    dismissNotice.current = toast?.show({ ...notice, persistent: notice.title.includes('\n') });
  };
  const steps = useFolderGitSteps(folder, useKeptStepUnderWay(place, createStepUnderWay), showNotice);
  const keptMessage = useKeptMessage(place, () => createStore<string>(() => ''));
  const message = useStore(keptMessage);
  useLostPlaceOffer(place, environmentOwner(environment), {
    readWords: keptMessage.getState,
    dropWords: () => keptMessage.setState(''),
  });

  return (
    <ChangesCard
      folder={folder}
      changes={changes}
      above={<BranchControl folder={folder} steps={steps} />}
      footer={
        // A typed message stays, whatever the next read of the folder says.
        (changes.offersGitSteps || message !== '') && (
          <GitSteps
            folder={folder}
            environmentId={environment.id}
            steps={steps}
            changes={changes.changes}
            message={message}
            onMessageChange={(typed) => keptMessage.setState(typed)}
            onCommitted={() => {
              // The panel may have been closed and opened again, and the next message started.
              if (keptMessage.getState() === message) keptMessage.setState('');
            }}
            showNotice={showNotice}
          />
        )
      }
    />
  );
}
