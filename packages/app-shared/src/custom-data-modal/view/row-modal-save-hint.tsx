import { ROW_GONE, ROW_SAVE_HINTS, SIGN_IN_ENDED } from '@velmora/core/custom-data/row/row-save-hints';
import type { SaveState } from '@velmora/core/save/debounced-save';
import { StatusText } from '@velmora/ui/form/status-text';

const BODY_READ_FAILED = '內容讀取失敗，會再試一次';

export interface RowModalSaveHintProps {
  /** The state of the last save of the title and the fields. */
  state: SaveState;
  /** True if the row was deleted or the person may no longer see it. */
  isGone?: boolean;
  /** True if nothing can be saved any more because the person's sign-in has ended. */
  signInEnded?: boolean;
  bodySaveFailed?: boolean;
  /** The message that required cards are empty. Null while it must not be shown. */
  holdHint?: string | null;
  /** True if the body could not be read and is not shown yet. */
  bodyReadFailed?: boolean;
}

/** The line that says what is saved and what is not. Only the most important message is shown. */
export function RowModalSaveHint({
  state,
  isGone = false,
  signInEnded = false,
  bodySaveFailed = false,
  holdHint = null,
  bodyReadFailed = false,
}: RowModalSaveHintProps) {
  const shown = bodySaveFailed ? 'error' : state;
  const readFailure = bodyReadFailed && shown !== 'error' ? BODY_READ_FAILED : null;
  const isRed = isGone || holdHint !== null || readFailure !== null || shown === 'error';
  const saveLine = shown === 'error' && signInEnded ? SIGN_IN_ENDED : ROW_SAVE_HINTS[shown];
  return (
    <StatusText
      size="xs"
      tone={isRed ? 'error' : 'muted'}
      role={isRed ? 'alert' : undefined}
      data-test="row-save-hint"
      className="min-w-0"
    >
      {isGone ? ROW_GONE : (holdHint ?? readFailure ?? saveLine)}
    </StatusText>
  );
}
