import { createUseKeptForPlace } from '@velmora/app-shared/conversation/send-box/use-kept-for-place';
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

// Both are kept outside the panel, which closes in a small window whenever the person looks at the chat. The typed
// message would be lost, and a second Commit offered while a slow hook still runs for the first.
const useKeptMessage = createUseKeptForPlace<StoreApi<string>>((message) => message.getState().trim() !== '');
const useKeptStepUnderWay = createUseKeptForPlace<StepUnderWay>(() => false);

/** 變更: the branch, the changed files, and the git steps. Key it by its place. */
export function FolderChangesSection({
  place,
  folder,
  workFolderId,
}: {
  /** Where the Commit message and the step under way belong. */
  place: string;
  folder: LocalFolderPlace;
  workFolderId: string;
}) {
  const changes = useFolderChanges(folder);
  const toast = useWorkspaceServices()?.toast;
  const dismissNotice = useRef<() => void>(undefined);
  const showNotice: ShowNotice = (notice) => {
    dismissNotice.current?.();
    // Nobody reads the many lines of a hook in the few seconds that a toast stays.
    dismissNotice.current = toast?.show({ ...notice, persistent: notice.title.includes('\n') });
  };
  const steps = useFolderGitSteps(folder, useKeptStepUnderWay(place, createStepUnderWay), showNotice);
  const keptMessage = useKeptMessage(place, () => createStore<string>(() => ''));
  const message = useStore(keptMessage);

  return (
    <ChangesCard
      folder={folder}
      changes={changes}
      above={<BranchControl folder={folder} steps={steps} />}
      footer={
        changes.offersGitSteps && (
          <GitSteps
            folder={folder}
            workFolderId={workFolderId}
            steps={steps}
            hasChanges={changes.changes.length > 0}
            message={message}
            onMessageChange={(typed) => keptMessage.setState(typed)}
            onCommitted={() => {
              // The panel may have been closed and opened again, and the next message begun.
              if (keptMessage.getState() === message) keptMessage.setState('');
            }}
            showNotice={showNotice}
          />
        )
      }
    />
  );
}
