import { failedRead } from '@velmora/core/async/read';
import { RUN_NODE_UNREAD } from '@velmora/core/workflow/run/run-words';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadFailed } from '@velmora/ui/status/read-failed';

export interface PaneNoteProps {
  note: string;
  /** Reads the data again after a failure. */
  onReadAgain?: (() => void) | undefined;
  className: string;
}

/** A message about the items of a node, with a button to read them again after a failure. */
export function PaneNote({ note, onReadAgain, className }: PaneNoteProps) {
  if (note === RUN_NODE_UNREAD && onReadAgain)
    // Several panes may show the same message, so only one is announced to screen readers.
    return (
      <ReadFailed read={failedRead(note, onReadAgain)} size="xs" isSaidElsewhere className={className} />
    );
  return (
    <StatusText size="xs" className={className}>
      {note}
    </StatusText>
  );
}
