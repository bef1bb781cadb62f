import type { Node } from '@tiptap/pm/model';

/** So many letters on each side of a place are compared, and so many must match in all. */
const CONTEXT = 24;
const LEAST_MATCH = 3;

export interface Line {
  text: string;
  /** The position of its first letter. */
  start: number;
}

/** One character for each position: a line break or a page link counts as a letter. */
export const textOfLine = (line: Node) => line.textBetween(0, line.content.size, null, '\uFFFC');

/** The lines of `after` in the stretch where it differs from `before`. */
export function changedLines(before: Node, after: Node): Line[] {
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
 * Yjs cannot move words: to split, join or wrap a line, it deletes them and writes a copy. This finds a place of
 * `before` in that copy, by the letters around it. Returns null if the words are really gone.
 */
export function placeInMovedWords(before: Node, after: Node, position: number): number | null {
  const { parent, parentOffset } = before.resolve(position);
  if (!parent.isTextblock) return null;
  // The two ends of a line count as letters, so that a short line is found too.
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
 * Whoever copied the line may not have had the words typed last. This looks for the line without a stretch at the
 * place, and returns where that stretch stood.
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
