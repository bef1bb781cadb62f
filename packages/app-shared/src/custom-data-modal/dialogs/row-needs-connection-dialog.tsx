/*
 * Shows a small dialog that names the part that was asked for and says that it needs a connection;
 * its button and the shell's own closing both call `onClose`.
 */
import { ROW_OFFLINE_PART_TITLES } from '@velmora/core/custom-data/row-modal/row-dialog-words';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';

export const NEEDS_CONNECTION = '需要連線才能查看';

/**
 * The type is taken from the keys of the titles, so a part cannot exist without a title. A new
 * part starts with a new entry there.
 */
export type RowOfflinePart = keyof typeof ROW_OFFLINE_PART_TITLES;

export interface RowNeedsConnectionDialogProps {
  part: RowOfflinePart;
  onClose: () => void;
}

/** Shown offline in place of a dialog whose data is not stored on the device. */
export const RowNeedsConnectionDialog = ({ part, onClose }: RowNeedsConnectionDialogProps) => (
  <ModalShell
    title={ROW_OFFLINE_PART_TITLES[part]}
    onClose={onClose}
    widthClass="max-w-sm"
    footer={
      <Button variant="outline" onClick={onClose}>
        關閉
      </Button>
    }
  >
    <StatusText>{NEEDS_CONNECTION}</StatusText>
  </ModalShell>
);
