import type { FieldChangeQuestion } from '@velmora/hooks/custom-table/field-editor/field-change-question';
import { useStore } from 'zustand';
import { FieldChangeConfirm } from '../../custom-table/fields/field-change-confirm';

export interface FieldChangeDialogProps {
  question: FieldChangeQuestion;
  /** Answers the save that waits. */
  answer: { confirm(): void; cancel(): void };
}

/** The question before a save that clears stored values, while a save waits for it. */
export function FieldChangeDialog({ question, answer }: FieldChangeDialogProps) {
  const changes = useStore(question, ({ rows }) => rows);
  return (
    changes && <FieldChangeConfirm changes={changes} onConfirm={answer.confirm} onCancel={answer.cancel} />
  );
}
