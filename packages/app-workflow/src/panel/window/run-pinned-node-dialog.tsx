import { PIN_KEEPS_NO_FILES } from '@velmora/core/workflow/node-data/pane-views';
import { CheckRow } from '@velmora/ui/form/choices/check-row';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import type { PinQuestion } from './use-save-and-run';

const QUESTION = '是否更新釘選資料？這個節點會真的執行一次。';

export interface RunPinnedNodeDialogProps {
  question: PinQuestion;
  /** True if the items have files, which are not pinned. */
  leavesFiles: boolean;
}

/** Asks for confirmation before a node with pinned data is run. */
export function RunPinnedNodeDialog({ question, leavesFiles }: RunPinnedNodeDialogProps) {
  const { isOpen, cover, setCover, confirm, cancel } = question;
  return (
    <ConfirmDialog
      open={isOpen}
      title="更新釘選資料"
      message={leavesFiles ? `${QUESTION}${PIN_KEEPS_NO_FILES}` : QUESTION}
      confirmLabel="執行"
      onConfirm={confirm}
      onCancel={cancel}
    >
      <CheckRow
        checked={cover}
        onCheckedChange={(checked) => setCover(checked === true)}
        className="-mx-2 self-start"
      >
        覆蓋釘選資料
      </CheckRow>
    </ConfirmDialog>
  );
}
