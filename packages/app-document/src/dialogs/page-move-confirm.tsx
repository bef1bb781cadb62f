/*
 * Shows a prepared move question in a small modal with a cancel and a confirm button, leaving the
 * move itself to the caller.
 */
import type { DropQuestion } from '@velmora/core/document/tree/page-drop';
import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';

export interface PageMoveConfirmProps {
  question: DropQuestion;
  /**
   * Neither button hides the modal by itself. It disappears when the parent stops rendering it,
   * which the move dialog does once its store holds no question.
   */
  onConfirm: () => void;
  onClose: () => void;
}

/** Asks for confirmation before a move that clears permission lists. */
export function PageMoveConfirm({ question, onConfirm, onClose }: PageMoveConfirmProps) {
  return (
    <ModalShell
      title={question.title}
      widthClass="max-w-md"
      onClose={onClose}
      footer={
        <>
          <Button variant="quiet" onClick={onClose}>
            取消
          </Button>
          <Button onClick={onConfirm}>移動</Button>
        </>
      }
    >
      <p>{question.line}</p>
    </ModalShell>
  );
}
