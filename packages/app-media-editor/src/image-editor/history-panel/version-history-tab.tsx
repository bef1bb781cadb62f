/*
 * Lists the saved versions of the open design under the undo and redo buttons and lets the person
 * return to one. The versions and the id of the current one come from the editor store. A pick
 * goes to the persistence, which switches the design, and the new current id then comes back
 * through the store. The only local state is the id of the version being waited for, which drives
 * the spinner.
 */
import { RowsInView } from '@velmora/app-shared/layout/rows-in-view';
import { cn } from '@velmora/core/look/cn';
import type { EditFileVersion } from '@velmora/core/media-editor/image-editor/edit-file';
import { formatHistoryDate } from '@velmora/core/media-editor/image-editor/edit-file-words';
import { heldRows, noneWords } from '@velmora/core/async/read';
import type { EditFilePersistence } from '@velmora/hooks/media-editor/image-editor/edit-file-persistence';
import type { EditorHistory } from '@velmora/hooks/media-editor/image-editor/editor-history';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { useImageEditorStore } from '@velmora/hooks/media-editor/image-editor/use-image-editor-store';
import { Icon } from '@velmora/ui/button/icon';
import { Pill } from '@velmora/ui/status/pill';
import { Spinner } from '@velmora/ui/status/spinner';
import { useState } from 'react';
import { HistoryStepButtons } from './history-step-buttons';
import { ListNote } from './list-note';

export interface VersionHistoryTabProps {
  editor: ImageEditorStore;
  history: EditorHistory | null;
  /**
   * Without it, the versions can be listed but a pick does nothing.
   */
  persistence: EditFilePersistence | null;
}

/** The 版本歷史 tab of the open design. */
export function VersionHistoryTab({ editor, history, persistence }: VersionHistoryTabProps) {
  // The same versions feed the list and the step buttons, because undo continues into them.
  const versions = useImageEditorStore(editor, (state) => state.versions);
  const currentId = useImageEditorStore(editor, (state) => state.currentVersionId);
  // An editor that was opened with an unsaved draft does not know yet which versions the site has.
  const isKnown = useImageEditorStore(editor, (state) => state.isInitialized && !state.siteUnchecked);
  // Holds one id, so at most the latest pick shows a spinner.
  const [awaitedId, setAwaitedId] = useState<string | null>(null);

  const goTo = async (id: string) => {
    // This check comes before the id is set; otherwise the row would show a spinner that nothing
    // removes.
    if (!persistence) return;
    setAwaitedId(id);
    await persistence.switchToVersion(id);
    // Clears the spinner only if no other version was picked meanwhile. If A is picked and then B,
    // the end of A finds B awaited and leaves it, so the spinner of B stays until B is done.
    setAwaitedId((awaited) => (awaited === id ? null : awaited));
  };

  return (
    <>
      <div className="shrink-0 p-3">
        <HistoryStepButtons history={history} versions={versions} />
      </div>
      <div className="min-h-0 grow overflow-y-auto px-3 pb-3">
        {versions.length === 0 ? (
          <ListNote read={heldRows(versions, isKnown)} none={noneWords('尚無版本歷史')} />
        ) : (
          // Each save creates a version, so there may be very many.
          <RowsInView rows={versions}>
            {(version) => (
              <li key={version.id} className="h-8">
                <VersionRow
                  version={version}
                  isCurrent={version.id === currentId}
                  isAwaited={version.id === awaitedId}
                  onPick={() => void goTo(version.id)}
                />
              </li>
            )}
          </RowsInView>
        )}
      </div>
    </>
  );
}

interface VersionRowProps {
  version: EditFileVersion;
  /**
   * Wins over `isAwaited`: once the awaited version has become the current one, the row shows the
   * mark 目前 even if the wait has not ended yet.
   */
  isCurrent: boolean;
  isAwaited: boolean;
  onPick(): void;
}

/**
 * `aria-disabled` only informs assistive technology and does not stop clicks, so the click handler
 * checks `isCurrent` itself. A current version is therefore never requested again.
 */
function VersionRow({ version, isCurrent, isAwaited, onPick }: VersionRowProps) {
  return (
    <button
      type="button"
      // This is not `disabled`, because the button has just been pressed and would lose the focus.
      aria-disabled={isCurrent}
      onClick={() => !isCurrent && onPick()}
      className={cn(
        'group/version flex size-full items-center justify-between gap-2 rounded-md px-2 text-left transition-colors',
        isCurrent
          ? 'cursor-default bg-primary-wash text-primary-ink'
          : 'cursor-pointer hover:bg-surface-hover',
      )}
    >
      {version.created_at && formatHistoryDate(version.created_at)}
      {isCurrent ? (
        <Pill>目前</Pill>
      ) : isAwaited ? (
        <Spinner size="4" tone="quiet" />
      ) : (
        <span className="flex hover-tool items-center gap-1 text-xs text-muted group-hover/version:hover-tool-shown group-focus-visible/version:hover-tool-shown">
          <Icon name="restore" />
          返回此版本
        </span>
      )}
    </button>
  );
}
