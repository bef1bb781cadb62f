import { READING } from '@velmora/core/async/read';
import { rowLabel } from '@velmora/core/custom-data/row/row-label';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadLine } from '@velmora/ui/status/read-line';

/** The dialog of a row that was pressed, until the row has been read. */
export function RowBeingRead({ title, onClose }: { title: string; onClose: () => void }) {
  return (
    <ModalShell
      title={rowLabel({ title, shows_title: true })}
      widthClass="max-w-5xl"
      windowScroll
      onClose={onClose}
    >
      <ReadLine read={READING} none={null} />
    </ModalShell>
  );
}
