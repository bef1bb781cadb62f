import type { WholeHistoryRecord } from '@velmora/core/history/history-record';
import { RESTORE_LABEL } from '@velmora/core/history/history-rules';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';

export interface PickedActionsProps {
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
