/*
 * Lists the changed files of a folder in a side panel section, and opens the diff of a file when
 * its row is pressed. The read of the changes comes from the parent, and a refusal replaces the
 * rows with its reason. A press travels from the row through `onOpen` to the open path kept in the
 * card, which then draws the diff window.
 */
import { SidePanelSection } from '@velmora/app-shared/ai-agent/side-panel/side-panel-section';
import { cn } from '@velmora/core/look/cn';
import { ENVIRONMENT_VIEW_WORDS as WORDS } from '@velmora/core/coding/environment-view-words';
import { folderRefusalWords } from '@velmora/core/coding/local-folder-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import type { FolderChange, FolderChangeState } from '@velmora/core/platform/local-folder-actions';
import type { LocalFolderPlace } from '@velmora/core/platform/local-folder-place';
import { READING, loadedRead } from '@velmora/core/async/read';
import type { ChangesRead } from '@velmora/hooks/coding/use-folder-changes';
import { StatusText } from '@velmora/ui/form/status-text';
import { memo, type ReactNode, useState } from 'react';
import { FileDiffView } from './file-diff-view';
import { PATH_ROW_CLASS, PathList, RowsOnScroll } from './path-list';
import { RefreshButton } from './refresh-button';

export interface ChangesCardProps {
  folder: LocalFolderPlace;
  changes: ChangesRead;
  above: ReactNode;
  footer: ReactNode;
}

/**
 * The Record type makes the compiler ask for a mark as soon as a new change state is added.
 */
const STATE_MARKS: Record<FolderChangeState, { word: string; tone: string }> = {
  added: { word: '新增', tone: 'text-success-ink' },
  changed: { word: '修改', tone: 'text-warning-ink' },
  deleted: { word: '刪除', tone: 'text-danger-ink' },
  renamed: { word: '改名', tone: 'text-sky-700 dark:text-sky-300' },
  conflicted: { word: '衝突', tone: 'font-semibold text-danger-ink' },
};

export function ChangesCard({
  folder,
  changes: { state, changes, refusal, refresh },
  above,
  footer,
}: ChangesCardProps) {
  // During loading the count is marked as being read, so the section does not claim that there are
  // no changes. A refusal hides the count altogether.
  const heldCount = state === 'loading' ? READING : loadedRead(changes.length);
  // Only the path is kept, not the change itself, so the window does not depend on the row still
  // being in a refreshed list.
  const [openPath, setOpenPath] = useState<string | null>(null);

  return (
    <>
      <SidePanelSection
        title={WORDS.changes}
        testId="folder-changes"
        count={refusal ? undefined : heldCount}
        none={WORDS.noChanges}
        titleAction={<RefreshButton onRefresh={refresh} />}
        above={above}
        footer={footer}
      >
        {refusal ? (
          <StatusText size="xs">{folderRefusalWords(refusal)}</StatusText>
        ) : (
          <ChangeRows changes={changes} onOpen={setOpenPath} />
        )}
      </SidePanelSection>
      {/* This is outside of the section, so that the window stays open when the list becomes empty. */}
      {openPath !== null && (
        <FileDiffView folder={folder} path={openPath} onClose={() => setOpenPath(null)} />
      )}
    </>
  );
}

/** This is memoised, because the card is rendered again for every keystroke in the Commit message. */
const ChangeRows = memo(function ChangeRows({
  changes,
  onOpen,
}: {
  changes: readonly FolderChange[];
  /**
   * Has to keep its identity between renders, or the memo has no effect. The card passes the
   * setter from `useState`, which React keeps the same.
   */
  onOpen(path: string): void;
}) {
  // The state is part of the key because the path alone can repeat. 'a.js' listed as both deleted
  // and added gives 'deleteda.js' and 'addeda.js'.
  return (
    <PathList className="max-h-74">
      <RowsOnScroll
        rows={changes}
        // Git lists a file twice if it was taken out of the index and still exists.
        draw={(change) => <ChangeRow key={change.state + change.path} change={change} onOpen={onOpen} />}
      />
    </PathList>
  );
});

const ChangeRow = memo(function ChangeRow({
  change,
  onOpen,
}: {
  change: FolderChange;
  onOpen(path: string): void;
}) {
  // The row shows only the new path, and a rename adds the old one in the tip, as in 'old.js →
  // new.js'. `toVisibleText` is for display alone, so `onOpen` must keep getting the raw path.
  const { path, previousPath, state } = change;
  const { word, tone } = STATE_MARKS[state];
  return (
    <li>
      <button
        type="button"
        data-test="folder-change"
        data-tip={previousPath === undefined ? path : `${previousPath} → ${path}`}
        className={cn(PATH_ROW_CLASS, 'gap-2')}
        onClick={() => onOpen(path)}
      >
        <span className={cn('shrink-0', tone)}>{word}</span>
        <span className="truncate font-mono">{toVisibleText(path)}</span>
      </button>
    </li>
  );
});
