import { HistoryRecordList } from '@velmora/app-shared/history/history-record-list';
import { RestoreOutcomeNotes } from '@velmora/app-shared/history/restore-outcome-notes';
import { recordText, type WholeHistoryRecord } from '@velmora/core/history/history-record';
import {
  HISTORY_TITLE,
  RECORD_UNREAD,
  RESTORE_CONFIRM_LABEL,
  RESTORE_LABEL,
} from '@velmora/core/history/history-rules';
import { failedRead, noneWords, READING, loadedRead } from '@velmora/core/async/read';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import {
  shownVersion,
  versionChange,
  workflowHistoryPath,
  type WorkflowBasics,
} from '@velmora/core/workflow/history/version-change';
import { useHistoryRestore } from '@velmora/hooks/history/use-history-restore';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { Alert } from '@velmora/ui/modal/alert';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useMemo, useRef, useState } from 'react';
import { ChangeList } from './change-list';

const NO_VERSIONS = noneWords('還沒有版本紀錄。流程圖、名稱或說明改過並存起來時，就會留下一筆。');

export interface VersionListDialogProps {
  workflowId: string;
  /** The graph on the canvas, including unsaved changes. */
  graphNow: WorkflowGraph;
  basicsNow: WorkflowBasics;
  canEdit: boolean;
  /** Whether a restore would discard unsaved changes. */
  hasUnsaved: () => boolean;
  /** Awaited before a restore is sent. */
  beforeRestore: () => Promise<unknown>;
  onView: (record: WholeHistoryRecord) => void;
  /**
   * Called when the graph on the canvas must be replaced by the one from the site, even if the dialog was closed since.
   */
  onRestored: () => void;
  onClose: () => void;
}

/** The dialog with the versions of a workflow. Use the workflow's id as its key. */
export function VersionListDialog({
  workflowId,
  graphNow,
  basicsNow: { name, description },
  canEdit,
  hasUnsaved,
  beforeRestore,
  onView,
  onRestored,
  onClose,
}: VersionListDialogProps) {
  const [pickedId, setPickedId] = useState<string | null>(null);
  /** The number of restores that were sent since the last response. */
  const unanswered = useRef(0);
  const history = useHistoryRestore({
    basePath: workflowHistoryPath(workflowId),
    beforeRestore() {
      unanswered.current += 1;
      return beforeRestore();
    },
    onRestored({ record, skipped }) {
      // The site restores nothing if it already has this version. But the person has agreed to discard the unsaved
      // changes.
      const hasDropped = hasUnsaved();
      // An earlier attempt may have restored the version, although its response was lost.
      if (record || hasDropped || unanswered.current > 1) onRestored();
      unanswered.current = 0;
      if ((record || hasDropped) && skipped.length === 0) onClose();
    },
    onClose,
  });
  const { records, status } = history;
  const { record, unreadable } = shownVersion(history.picked, pickedId);
  const change = useMemo(
    () => record && versionChange(graphNow, { name, description }, record),
    [graphNow, name, description, record],
  );
  const error = status.error || (unreadable ? RECORD_UNREAD : '');

  return (
    <ModalShell
      title={HISTORY_TITLE}
      onClose={history.requestClose}
      widthClass="max-w-2xl"
      // The minimum height fits most versions, so that the list does not move under the pointer.
      bodyClass="flex min-h-[min(22rem,60vh)] flex-col gap-3 p-4"
    >
      {error !== '' && records.length > 0 && (
        <Alert tone="error" role="alert">
          {error}
        </Alert>
      )}
      {error !== '' && records.length === 0 && (
        <ReadFailed read={failedRead(error, () => void history.load())} className="m-auto" />
      )}
      {records.length === 0 && status.error === '' && (
        <div className="m-auto">
          <ReadLine
            read={status.busy ? READING : loadedRead(records)}
            none={NO_VERSIONS}
            reading="載入中…"

            centered
          />
        </div>
      )}
      {records.length > 0 && (
        <div className="flex grow flex-col gap-4 md:flex-row">
          <HistoryRecordList
            records={records}
            pickedId={record?.id ?? null}
            disabled={status.busy}
            onPick={(id) => {
              setPickedId(id);
              void history.choose(id);
            }}
          />
          {record && change ? (
            <div className="flex min-w-0 grow flex-col gap-3">
              <h3 className="truncate font-semibold">{recordText(record, 'name')}</h3>
              <ChangeList change={change} />
              <PickedActions
                record={record}
                canEdit={canEdit}
                busy={status.busy}
                onView={onView}
                onRestore={() => void history.pressRestore(hasUnsaved())}
              />
              <RestoreOutcomeNotes skipped={history.skipped} nothingToDo={history.nothingToDo} />
            </div>
          ) : (
            <StatusText className="m-auto">點左邊的版本，看看還原後會有什麼不一樣。</StatusText>
          )}
        </div>
      )}
      <ConfirmDialog
        open={history.asking}
        title={RESTORE_LABEL}
        message="這個工作流有還沒儲存的改動，還原會把它們換掉。確定要還原嗎？"
        confirmLabel={RESTORE_CONFIRM_LABEL}
        danger
        onConfirm={() => void history.answerAsking(true)}
        onCancel={() => void history.answerAsking(false)}
      />
    </ModalShell>
  );
}

interface PickedActionsProps {
  record: WholeHistoryRecord;
  canEdit: boolean;
  /** True while the list is being read or a version restored. */
  busy: boolean;
  onView: (record: WholeHistoryRecord) => void;
  onRestore: () => void;
}

/** The buttons for the version that is picked in the list. */
export const PickedActions = ({ record, canEdit, busy, onView, onRestore }: PickedActionsProps) => (
  <>
    <div className="flex flex-wrap gap-2">
      <Button variant="outline" onClick={() => onView(record)}>
        <Icon name="eye" />
        在畫布上看
      </Button>
      {canEdit && (
        <Button disabled={busy} onClick={onRestore}>
          <Icon name="restore" />
          {RESTORE_LABEL}
        </Button>
      )}
    </div>
    {canEdit && (
      <StatusText size="xs">
        還原會留下一筆新的版本紀錄。現在存著的樣子也還在清單上，隨時可以再換回來。
      </StatusText>
    )}
  </>
);
