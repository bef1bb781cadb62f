/*
 * Shows the folder as a tree and opens a chosen file in a window. One number, passed to the top
 * level and down the tree, tells the levels when to read again.
 */
import { SidePanelSection } from '@velmora/app-shared/ai-agent/side-panel/side-panel-section';
import { ENVIRONMENT_VIEW_WORDS } from '@velmora/core/coding/environment-view-words';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import {
  useFolderRefresh,
  useFolderRefreshCount,
  useRepositoryVersion,
} from '@velmora/hooks/coding/folder-refresh';
import { useFolderLevel } from '@velmora/hooks/coding/use-folder-level';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { FileView } from './file-view';
import { LevelRows } from './folder-tree';
import { PathList } from './path-list';
import { RefreshButton } from './refresh-button';

/** The 檔案 part: the folder as a tree. A folder is read only when it is opened. */
export function FolderFilesSection({ folder }: { folder: LocalFolderPlace }) {
  const presses = useFolderRefreshCount();
  // A change of either counter changes the sum: from 2 + 3, one step of either gives 6.
  const readAgain = presses.version + useFolderRefresh().version;
  const top = useFolderLevel(folder, '', true, readAgain);
  const [openPath, setOpenPath] = useState<string | null>(null);
  // The object stays the same until the folder or the number changes, so opening a file does not
  // hand the rows a new tree.
  const tree = useMemo(() => ({ folder, readAgain, onOpenFile: setOpenPath }), [folder, readAgain]);

  // A new conversation in the cloud has no folder until the agent works for the first time.
  const readOnceItIsThere = useEffectEvent(() => {
    // Only a missing sandbox causes a new read. The effect event sees the latest `top` without
    // making it a dependency, so a repeated refusal cannot start a loop.
    if (top.state === 'refused' && top.refusal.reason === 'no_sandbox') presses.bump();
  });
  const repositoryVersion = useRepositoryVersion();
  // Runs on mount and whenever the repository version changes.
  useEffect(() => readOnceItIsThere(), [repositoryVersion]);

  if (top.state === 'closed') return null;
  return (
    <SidePanelSection
      title={ENVIRONMENT_VIEW_WORDS.files}
      testId="folder-files"
      titleAction={<RefreshButton onRefresh={presses.bump} />}
    >
      <PathList className="max-h-102">
        <LevelRows read={top} depth={0} tree={tree} />
      </PathList>
      {openPath !== null && <FileView folder={folder} path={openPath} onClose={() => setOpenPath(null)} />}
    </SidePanelSection>
  );
}
