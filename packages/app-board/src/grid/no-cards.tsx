import { EMPTY_CARD_LINES } from '@velmora/core/board/cards/card-words';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { there, type Read } from '@velmora/core/async/read';
import { ReadLine } from '@velmora/ui/status/read-line';

/** Stands in place of the cards when the frame has nothing else to say. `read` is how the board's rows stand. */
export const NoCards = ({ view, read }: { view: RowState; read: Read<unknown> }) =>
  // The frame itself says that they are being read, or could not be read.
  read.state === 'there' && (
    <ReadLine
      read={there([])}
      none={EMPTY_CARD_LINES[view]}
      data-test="board-empty"
      centered
      className="py-16"
    />
  );
