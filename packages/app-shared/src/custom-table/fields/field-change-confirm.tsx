/*
 * Lists what a save would delete and asks whether to go on. Each change becomes an alert whose
 * tone follows its level, with the name of the field above the message if there is one. The dialog
 * is open for as long as it is rendered, so the caller must stop rendering it after either
 * callback.
 */
import type { FieldChangeRow } from '@velmora/core/custom-table/field-editor/field-change-rows';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Alert } from '@velmora/ui/modal/alert';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { WARNING_TONE } from './warning-tone';

export interface FieldChangeConfirmProps {
  /**
   * Each `key` must be unique in the list, because React tells the items apart by it.
   */
  changes: readonly FieldChangeRow[];
  onConfirm: () => void;
  onCancel: () => void;
}

/** Asks for confirmation before a save that deletes stored values. Render it while the save waits for the answer. */
export const FieldChangeConfirm = ({ changes, onConfirm, onCancel }: FieldChangeConfirmProps) => (
  <ConfirmDialog
    open
    danger
    title="要儲存這些變更嗎？"
    message="儲存後會清除下面這些內容，而且無法復原。"
    confirmLabel="確定儲存"
    onConfirm={onConfirm}
    onCancel={onCancel}
  >
    <ul className="flex flex-col gap-2">
      {changes.map((change) => (
        <li key={change.key}>
          <Alert role="presentation" tone={WARNING_TONE[change.level]}>
            {change.name && <ChangedField change={change} />}
            <p className="wrap-anywhere whitespace-pre-line">{toVisibleText(change.message)}</p>
          </Alert>
        </li>
      ))}
    </ul>
  </ConfirmDialog>
);

/**
 * The types are shown only if both labels are there, so there is never an arrow with one side
 * empty.
 */
const ChangedField = ({ change: { name, fromLabel, toLabel } }: { change: FieldChangeRow }) => (
  <p className="wrap-anywhere">
    <strong className="font-semibold">{toVisibleText(name)}</strong>
    {fromLabel && toLabel && (
      <span className="text-muted">
        {' '}
        {fromLabel} → {toLabel}
      </span>
    )}
  </p>
);
