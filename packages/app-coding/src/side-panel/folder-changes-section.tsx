import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { useFolderChanges } from '@velmora/hooks/coding/use-folder-changes';
import { useFolderGitSteps } from '@velmora/hooks/coding/use-folder-git-steps';
import type { ShowNotice } from '@velmora/hooks/coding/use-git-step-taking';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useState } from 'react';
import { BranchControl } from '../git/branch-control';
import { GitSteps } from '../git/git-steps';
import { ChangesCard } from './changes-card';

/** 變更: the branch, the changed files, and the git steps. */
export function FolderChangesSection({
  folder,
  workFolderId,
}: {
  folder: LocalFolderPlace;
  workFolderId: string;
}) {
  const changes = useFolderChanges(folder);
  const toast = useWorkspaceServices()?.toast;
  const showNotice: ShowNotice = (notice) => void toast?.show(notice);
  const steps = useFolderGitSteps(folder, showNotice);
  // Kept here, because a failed read takes the message box off the screen.
  const [message, setMessage] = useState('');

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
            onMessageChange={setMessage}
            showNotice={showNotice}
          />
        )
      }
    />
  );
}
