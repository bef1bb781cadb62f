import { ROW_GONE, ROW_SAVE_HINTS } from '@velmora/core/custom-data/row/row-save-hints';
import type { SaveState } from '@velmora/core/save/debounced-save';
import { StatusText } from '@velmora/ui/form/status-text';

const BODY_READ_FAILED = '內容讀取失敗，會再試一次';

export interface RowModalSaveHintProps {
  /** How the box's last save of the title and the fields stands. */
  state: SaveState;
  /** The site no longer has the row, or not for this reader. */
  isGone?: boolean;
  bodySaveFailed?: boolean;
  /** Why empty required cards hold the row back. Null while the box does not say so. */
  holdHint?: string | null;
  /** The body could not be read, and is not on screen yet. */
  bodyReadFailed?: boolean;
}

/** The box's one line on what is saved. What the person must know first stands before the rest. */
export function RowModalSaveHint({
  state,
  isGone = false,
  bodySaveFailed = false,
  holdHint = null,
  bodyReadFailed = false,
}: RowModalSaveHintProps) {
  const shown = bodySaveFailed ? 'error' : state;
  const readFailure = bodyReadFailed && shown !== 'error' ? BODY_READ_FAILED : null;
  const isRed = isGone || holdHint !== null || readFailure !== null || shown === 'error';
  return (
    <StatusText
      size="xs"
      tone={isRed ? 'error' : 'muted'}
      role={isRed ? 'alert' : undefined}
      data-test="row-save-hint"
      className="min-w-0"
    >
      {isGone ? ROW_GONE : (holdHint ?? readFailure ?? ROW_SAVE_HINTS[shown])}
    </StatusText>
  );
}
