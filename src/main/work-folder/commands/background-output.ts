import { stripVTControlCharacters } from 'node:util';
import { cutAt, lastOf } from '../files/cut-at';
import { createKeptOutput } from './kept-output';

export const MOST_KEPT_CHARACTERS = 200_000;
const TAIL_CHARACTERS = 4_000;
const MOST_LAST_LINES = 20;

/**
 * The output of a Background Command: the part that the agent has not read yet, and the last part, which the person
 * sees.
 */
export interface BackgroundOutput {
  add(text: string): void;
  /**
   * Returns and removes the unread output. If it is longer than `most`, only its beginning and end are returned, and
   * `cut` is true.
   */
  takeAll(most: number): { output: string; cut: boolean };
  /** Returns and removes at most `most` characters from the beginning. The rest stays unread. */
  takeStart(most: number): string;
  lastLines(): string[];
}

export function createBackgroundOutput(): BackgroundOutput {
  let unread = '';
  let dropped = false;
  let tail = '';
  return {
    add(text) {
      dropped ||= unread.length + text.length > MOST_KEPT_CHARACTERS;
      unread = lastOf(unread + text, MOST_KEPT_CHARACTERS);
      tail = lastOf(tail + text, TAIL_CHARACTERS);
    },
    takeAll(most) {
      const kept = createKeptOutput(most);
      kept.add(unread);
      const { output, cut } = kept.result();
      const taken = { output, cut: cut || dropped };
      unread = '';
      dropped = false;
      return taken;
    },
    takeStart(most) {
      const start = cutAt(unread, most);
      unread = unread.slice(start.length);
      return stripVTControlCharacters(start);
    },
    lastLines() {
      const text = stripVTControlCharacters(tail).trimEnd();
      return text === '' ? [] : text.split(/\r\n|\r|\n/).slice(-MOST_LAST_LINES);
    },
  };
}
