import { stripVTControlCharacters } from 'node:util';
import { cutAt, lastOf } from '../files/cut-at';
import { createKeptOutput } from './kept-output';

export const MOST_KEPT_CHARACTERS = 200_000;
const TAIL_CHARACTERS = 4_000;
const MOST_LAST_LINES = 20;

/** What a Background Command has written: the part that the agent has not read, and the end for the person to see. */
export interface BackgroundOutput {
  add(text: string): void;
  /** Takes all that is unread away. Of more than `most` it returns the start and the end, and says so in `cut`. */
  takeAll(most: number): { output: string; cut: boolean };
  /** Takes at most `most` from the start, and leaves the rest unread. */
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
