import { stopIfNotTaken, writeAhead } from '@velmora/core/web/write-ahead';
import { flushSync } from 'react-dom';

/** The next thing that a person writes is the prompt of the card that `open` opens, also while its picture is being read. */
export async function writeInNextCard(open: () => Promise<void>): Promise<void> {
  writeAhead();
  await open();
  // Draws the card, which takes the words.
  flushSync(() => {});
  stopIfNotTaken();
}
