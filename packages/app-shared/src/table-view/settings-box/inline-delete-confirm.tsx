/*
 * Swaps a delete button for a question in the same place, with one button to go back and one to
 * delete. The store created here keeps track of whether the question is open, how far the reading
 * of its explanatory line has come, and whether deletion was pressed. The deletion itself belongs
 * to the caller and starts through `onConfirm`.
 */
import { toVisibleText } from '@velmora/core/text/visible-text';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import {
  createDeleteQuestion,
  useDeleteQuestion,
  type DeleteLine,
} from '@velmora/hooks/table-view/settings-box/delete-question';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { useState } from 'react';

export interface InlineDeleteConfirmProps {
  label: string;
  question: string;
  /** Reads the text that says what will be deleted. */
  readLine: () => Promise<string>;
  /** Shown if that text could not be read. Nothing can be deleted then. */
  failedLine: string;
  /**
   * Nothing here waits for a result, so the caller must deal with a deletion that fails.
   */
  onConfirm: () => void;
}

/** A delete button that is replaced by its question, without a dialog. */
export function InlineDeleteConfirm(props: InlineDeleteConfirmProps) {
  const { label, question, failedLine } = props;
  const latest = useLatest(props);
  // The store is made once per mount. Going through `latest` lets it call the `readLine` of the
  // current props and not the one from the first render.
  const [store] = useState(() => createDeleteQuestion(() => latest.read().readLine()));
  const { asking, line, pressed, ask, cancel, press } = useDeleteQuestion(store);
  // After 取消, the button is shown again and gets the focus.
  const [wasAsked, setWasAsked] = useState(false);

  return (
    <div className="border-t border-line pt-5">
      {asking ? (
        <div
          role="group"
          aria-label={question}
          className="flex flex-wrap items-center gap-2 rounded-lg bg-danger-wash p-3"
        >
          <div className="min-w-0 flex-1">
            <p className="font-medium wrap-anywhere text-danger-ink">{toVisibleText(question)}</p>
            <p role="status" className="text-xs">
              {toVisibleText(wordsOf(line, failedLine))}
            </p>
          </div>
          <Button variant="quiet" autoFocus onClick={cancel}>
            取消
          </Button>
          <Button
            variant="danger"
            disabled={line.state !== 'read' || pressed}
            onClick={() => {
              // `disabled` takes effect only after a render, which can be too late for a second
              // click. The result of `press()` therefore decides whether `onConfirm` runs.
              if (press()) latest.read().onConfirm();
            }}
          >
            刪除
          </Button>
        </div>
      ) : (
        <Button
          variant="danger-outline"
          autoFocus={wasAsked}
          onClick={() => {
            // It starts as false, so the button does not take the focus when the settings open. It
            // is not reset later, so the button mounted after 取消 has `autoFocus` set.
            setWasAsked(true);
            ask();
          }}
        >
          <Icon name="trash" />
          {label}
        </Button>
      )}
    </div>
  );
}

/**
 * Any state other than 'reading' and 'read' gives `failedLine`. The delete button is enabled in
 * the state 'read' alone, so it is disabled beside the other two texts.
 */
function wordsOf(line: DeleteLine, failedLine: string): string {
  if (line.state === 'reading') return '讀取中…';
  return line.state === 'read' ? line.text : failedLine;
}
