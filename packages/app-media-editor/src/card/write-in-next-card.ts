import { stopWritingAheadIfNotTaken, writeAhead } from '@velmora/core/web/write-ahead';
import { flushSync } from 'react-dom';

/**
 * The next thing that a person writes is the prompt of the card that `open` opens, or the name of the theme. They can
 * begin while it is still being made.
 */
export async function writeInNextCard(open: () => Promise<void>): Promise<void> {
  writeAhead();
  await open();
  // Draws what was opened, which takes the words.
  flushSync(() => {});
  stopWritingAheadIfNotTaken();
}
