/*
 * Turns the permission lists affected by a page tree move into one line of text and hands it, with
 * the wording for pages, to the shared move question.
 */
import { MoveConfirm } from '@velmora/app-shared/permission/move-confirm';
import {
  PAGE_MOVE_NONE,
  PAGE_MOVE_SECTIONS,
  pageMoveListLine,
  type PageMoveLists,
} from '@velmora/core/document/page-move-words';
import type { MoveQuestion } from '@velmora/core/permission/move-question';

/**
 * Whatever `PageMoveLists` declares arrives as plain props. The component collects it as the rest
 * of its props, so a new list needs no change here.
 */
export interface PageTreeMoveConfirmProps extends PageMoveLists {
  question: MoveQuestion;
  onCancel: () => void;
  onConfirm: () => void;
}

/** Asks for confirmation before saving 權限 moves the page and its descendants to another place. */
export function PageTreeMoveConfirm({ question, onCancel, onConfirm, ...lists }: PageTreeMoveConfirmProps) {
  return (
    <MoveConfirm
      question={question}
      listLine={pageMoveListLine(lists, question.destination)}
      sections={PAGE_MOVE_SECTIONS}
      none={PAGE_MOVE_NONE}
      onCancel={onCancel}
      onConfirm={onConfirm}
    />
  );
}
