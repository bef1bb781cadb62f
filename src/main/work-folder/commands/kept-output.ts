import { stripVTControlCharacters } from 'node:util';
import { lastOf, withWholeEnd } from '../files/cut-at';

/**
 * Keeps the first and the last half of `most` characters, however much is added. The result has no colours: many programs
 * write them on Windows although nobody sees them.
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
    // Until something is dropped between them, head and tail may share a character.
    result: () => ({ output: stripVTControlCharacters((cut ? withWholeEnd(head) : head) + tail), cut }),
  };
}
