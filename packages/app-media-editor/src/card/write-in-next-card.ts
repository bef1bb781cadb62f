import { stopWritingAheadIfNotTaken, writeAhead } from '@velmora/core/web/write-ahead';
import { flushSync } from 'react-dom';

/**
 * Runs `open`, which creates a card or a theme, and lets the person type meanwhile. The text goes into the prompt of the
 * new card, or into the name of the new theme.
 */
export async function writeInNextCard(open: () => Promise<void>): Promise<void> {
  writeAhead();
  await open();
  // Renders the new card or theme now, because its text box takes the typed text when it is mounted.
  flushSync(() => {});
  stopWritingAheadIfNotTaken();
}
