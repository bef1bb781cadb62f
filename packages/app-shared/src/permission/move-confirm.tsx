/*
 * Asks whether a move may go on and names those who lose something by it, grouped in sections. The
 * caller supplies the sections and their headings, and `question.losers` supplies the names for
 * each kind. The dialog does not close itself: both callbacks only report the choice, and the
 * caller has to unmount it.
 */
import type { MoveQuestion } from '@velmora/core/permission/move-question';
import {
  MOVE_CONFIRM_LABEL,
  MOVE_CONFIRM_TITLE,
  MOVE_LIST_CLEARED,
  type MoveSection,
} from '@velmora/core/permission/move-words';
import { type NoneWords } from '@velmora/core/async/read';
import { loadedRead } from '@velmora/core/async/read';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { ReadLine } from '@velmora/ui/status/read-line';

export interface MoveConfirmProps {
  question: MoveQuestion;
  sections: readonly MoveSection[];
  /** Shown if no section contains anybody. */
  none?: NoneWords | null;
  /** Says what happens to the Grant List. */
  listLine?: string;
  onCancel: () => void;
  onConfirm: () => void;
}

/** Asks for confirmation before a save moves something to another place. It is open while it is mounted. */
export function MoveConfirm({
  question,
  sections,
  none,
  listLine = MOVE_LIST_CLEARED,
  onCancel,
  onConfirm,
}: MoveConfirmProps) {
  // Sections without names are dropped, so no heading stands above an empty list. If two sections
  // have 0 and 2 names, only the second is shown; if both have 0, `none` can take their place.
  const naming = sections.filter(({ kind }) => question.losers[kind].length > 0);
  // The names use their position as the key, because two people may have the same name and the
  // list does not change while the question is open.
  return (
    <ConfirmDialog
      open
      danger
      title={MOVE_CONFIRM_TITLE}
      message={listLine}
      confirmLabel={MOVE_CONFIRM_LABEL}
      onCancel={onCancel}
      onConfirm={onConfirm}
      testId="permission-move-confirm"
      messageTestId="permission-move-list"
      confirmTestId="permission-move-yes"
      cancelTestId="permission-move-no"
    >
      {naming.map(({ kind, heading }) => (
        <div key={kind} data-test={`permission-move-${kind}s`}>
          <p>{heading}</p>
          <ul className="mt-1 list-disc pl-5 wrap-anywhere">
            {question.losers[kind].map((name, at) => (
              <li key={at}>{toVisibleText(name)}</li>
            ))}
          </ul>
        </div>
      ))}
      {none && naming.length === 0 && (
        <ReadLine read={loadedRead(naming)} none={none} data-test="permission-move-none" />
      )}
    </ConfirmDialog>
  );
}
