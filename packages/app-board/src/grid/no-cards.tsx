import { EMPTY_CARD_LINES } from '@velmora/core/board/cards/card-words';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { loadedRead, type Read } from '@velmora/core/async/read';
import { ReadLine } from '@velmora/ui/status/read-line';

/** Shown if there are no cards and the frame shows no other message. `read` is the state of the board's rows. */
export const NoCards = ({ view, read }: { view: RowState; read: Read<unknown> }) =>
  // While the rows are being read, or if that failed, the frame shows the message.
  read.state === 'loaded' && (
    <ReadLine
      read={loadedRead([])}
      none={EMPTY_CARD_LINES[view]}
      data-test="board-empty"
      centered
      className="py-16"
    />
  );
