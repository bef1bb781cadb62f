import { stripVTControlCharacters } from 'node:util';
import { lastOf, withWholeEnd } from '../files/cut-at';

/**
 * Keeps the first and the last `most / 2` characters of an output of any length. Colour codes are removed from the
 * result, because many programs write them on Windows even if there is no terminal.
 */
export interface KeptOutput {
  add(text: string): void;
  result(): { output: string; cut: boolean };
}

export function createKeptOutput(most: number): KeptOutput {
  const headRoom = Math.floor(most / 2);
  const tailRoom = most - headRoom;
  let head = '';
  let tail = '';
  let cut = false;
  return {
    add(text) {
      const forHead = text.slice(0, headRoom - head.length);
      head += forHead;
      tail += text.slice(forHead.length);
      cut ||= tail.length > tailRoom;
      tail = lastOf(tail, tailRoom);
    },
    // Until something between them is dropped, a character may be split between the head and the tail.
    result: () => ({ output: stripVTControlCharacters((cut ? withWholeEnd(head) : head) + tail), cut }),
  };
}
