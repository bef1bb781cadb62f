import type { FieldChangeQuestion } from '@velmora/hooks/custom-table/field-editor/field-change-question';
import { useStore } from 'zustand';
import { FieldChangeConfirm } from '../../custom-table/fields/field-change-confirm';

export interface FieldChangeDialogProps {
  question: FieldChangeQuestion;
  /** Continues or cancels the waiting save. */
  answer: { confirm(): void; cancel(): void };
}

/** Asks for confirmation before a save that deletes stored values. */
export function FieldChangeDialog({ question, answer }: FieldChangeDialogProps) {
  const changes = useStore(question, ({ rows }) => rows);
  return (
    changes && <FieldChangeConfirm changes={changes} onConfirm={answer.confirm} onCancel={answer.cancel} />
  );
}
