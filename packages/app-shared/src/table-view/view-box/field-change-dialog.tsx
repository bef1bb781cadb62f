import type { FieldListPart } from '@velmora/hooks/custom-table/table-edit/field-list-part';
import { useStore } from 'zustand';
import { FieldChangeConfirm } from '../../custom-table/fields/field-change-confirm';

export interface FieldChangeDialogProps {
  losses: FieldListPart<unknown>['losses'];
  /** Continues or cancels the waiting save. */
  answer: { confirm(): void; cancel(): void };
}

/** Asks for confirmation before a save that deletes stored values. */
export function FieldChangeDialog({ losses, answer }: FieldChangeDialogProps) {
  const changes = useStore(losses, ({ rows }) => rows);
  return (
    changes && <FieldChangeConfirm changes={changes} onConfirm={answer.confirm} onCancel={answer.cancel} />
  );
}
