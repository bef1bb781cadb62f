import { cutText } from '../../text/cut-text';

/** The browser lays out all of a text at once, so one of a megabyte would hold the page for seconds. */
const MOST_DRAWN_CHARACTERS = 20_000;

/** The start of a text that is only read. */
export const drawnText = (text: string): string => cutText(text, MOST_DRAWN_CHARACTERS, '…');

/** Each is an element. */
const MOST_DRAWN_RUNS = 300;

/** The same for a text in runs, each with a look of its own. */
export function drawnRuns<Run extends { text: string }>(runs: readonly Run[]): Run[] {
  let left = MOST_DRAWN_CHARACTERS;
  const drawn = runs.slice(0, MOST_DRAWN_RUNS).flatMap((run) => {
    if (left <= 0) return [];
    const text = cutText(run.text, left, '…');
    left -= run.text.length;
    return [{ ...run, text }];
  });
  const last = drawn.at(-1);
  if (last && drawn.length < runs.length && !last.text.endsWith('…')) last.text += '…';
  return drawn;
}

/** Whether a text may stand in a box. One that was cut would be saved without its end. */
export const fitsInBox = (text: string): boolean => text.length <= MOST_DRAWN_CHARACTERS;
