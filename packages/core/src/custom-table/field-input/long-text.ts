import { cutText } from '../../text/cut-text';

/** The browser lays out a whole text at once, so a text of a megabyte would freeze the page for seconds. */
const MOST_DRAWN_CHARACTERS = 20_000;

/** The start of a text that is not edited. */
export const drawnText = (text: string): string => cutText(text, MOST_DRAWN_CHARACTERS, '…');

/** Each run becomes an element of the page. */
const MOST_DRAWN_RUNS = 300;

/** The start of a formatted text that is not edited. `runs` are its parts, each with one formatting. */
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
