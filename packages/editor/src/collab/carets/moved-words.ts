import type { Node } from '@tiptap/pm/model';

/** The number of letters that are compared on each side of a position, and how many of them must match. */
const CONTEXT = 24;
const LEAST_MATCH = 3;

export interface Line {
  text: string;
  /** The position of the line's first letter. */
  start: number;
}

/** Returns one character for each position: a line break or a page link counts as a letter. */
const textOfLine = (line: Node) => line.textBetween(0, line.content.size, null, '\uFFFC');

/** Returns the lines of `after` in the part in which it differs from `before`. */
function changedLines(before: Node, after: Node): Line[] {
  const from = before.content.findDiffStart(after.content);
  const end = before.content.findDiffEnd(after.content);
  if (from === null || !end) return [];

  const lines: Line[] = [];
  after.nodesBetween(from, Math.max(from, end.b), (node, pos) => {
    if (node.isTextblock) lines.push({ text: textOfLine(node), start: pos + 1 });
    return !node.isTextblock;
  });
  return lines;
}

/**
 * Yjs cannot move text: to split, join or wrap a line, the line is deleted and a copy is written. This finds a
 * position of `before` in that copy, by the letters around it. Returns null if the text was really deleted.
 */
export function placeInMovedWords(before: Node, after: Node, position: number): number | null {
  const { parent, parentOffset } = before.resolve(position);
  if (!parent.isTextblock) return null;
  // The two ends of a line count as letters, so that a short line can be found too.
  const old = `\n${textOfLine(parent)}\n`;

  const lines = changedLines(before, after);
  let best: { place: number | null; match: number } = { place: null, match: LEAST_MATCH - 1 };
  for (const { text, start } of lines) {
    const line = `\n${text}\n`;
    for (let offset = 0; offset <= text.length; offset++) {
      const match =
        sharedLetters(old, parentOffset, line, offset, -1) +
        sharedLetters(old, parentOffset + 1, line, offset + 1, 1);
      if (match > best.match) best = { place: start + offset, match };
    }
  }
  return best.place ?? placeInOlderLine(lines, textOfLine(parent), parentOffset);
}

/**
 * The person who copied the line may not have received the latest typed text. This searches for the line without a
 * part at this position, and returns where that part was.
 */
function placeInOlderLine(lines: readonly Line[], typed: string, offset: number): number | null {
  let best: { place: number | null; length: number } = { place: null, length: -1 };
  for (const { text, start } of lines) {
    const head = sharedLetters(typed, 0, text, 0, 1, offset);
    const tail = sharedLetters(typed, typed.length - 1, text, text.length - 1, -1, typed.length - offset);
    if (head + tail >= text.length && text.length > best.length)
      best = { place: start + head, length: text.length };
  }
  return best.place;
}

function sharedLetters(a: string, inA: number, b: string, inB: number, step: 1 | -1, most = CONTEXT): number {
  let count = 0;
  while (count < most) {
    const letter = a[inA + count * step];
    if (letter === undefined || letter !== b[inB + count * step]) break;
    count++;
  }
  return count;
}
