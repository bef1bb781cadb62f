import { failedRead } from '@velmora/core/async/read';
import { RUN_NODE_UNREAD } from '@velmora/core/workflow/run/run-words';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadFailed } from '@velmora/ui/status/read-failed';

export interface PaneNoteProps {
  note: string;
  /** Tries again to read what could not be read. */
  onReadAgain?: (() => void) | undefined;
  className: string;
}

/** A line about the items of a node, with another try if they could not be read. */
export function PaneNote({ note, onReadAgain, className }: PaneNoteProps) {
  if (note === RUN_NODE_UNREAD && onReadAgain)
    // Several panes may say it at once.
    return (
      <ReadFailed read={failedRead(note, onReadAgain)} size="xs" isSaidElsewhere className={className} />
    );
  return (
    <StatusText size="xs" className={className}>
      {note}
    </StatusText>
  );
}
