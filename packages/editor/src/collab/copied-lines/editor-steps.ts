import { Extension } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { Plugin, PluginKey } from '@tiptap/pm/state';
import { ReplaceAroundStep, type Step } from '@tiptap/pm/transform';
import { ySyncPluginKey } from '@tiptap/y-tiptap';

/** What the editor has changed since its document was last the same as the shared one. */
export interface EditorSteps {
  before: Node;
  after: Node;
  steps: readonly Step[];
}

type Unwritten = Omit<EditorSteps, 'after'>;

export interface FollowedSteps {
  extension: Extension;
  /**
   * Returns what the binding has just written into the shared document. Must be called each time that it has done so.
   * Null if there is no editor.
   */
  take(): EditorSteps | null;
}

export function followEditorSteps(): FollowedSteps {
  const key = new PluginKey<Unwritten>('editorSteps');
  let written: Node | null = null;
  let read: () => EditorSteps | null = () => null;
  return {
    extension: Extension.create({
      name: 'editorSteps',
      onBeforeCreate() {
        const { editor } = this;
        read = () => {
          const after = editor.state.doc;
          return after === written
            ? { before: after, after, steps: [] }
            : { ...key.getState(editor.state)!, after };
        };
      },
      addProseMirrorPlugins: () => [
        new Plugin<Unwritten>({
          key,
          state: {
            init: (_, { doc }) => ({ before: doc, steps: [] }),
            apply(tr, value) {
              if (tr.getMeta(ySyncPluginKey)?.isChangeOrigin) return { before: tr.doc, steps: [] };
              if (tr.before === written) return { before: written, steps: tr.steps };
              return { ...value, steps: [...value.steps, ...tr.steps] };
            },
          },
        }),
      ],
    }),
    take() {
      const steps = read();
      written = steps && steps.after;
      return steps;
    },
  };
}

/** A part of the new document that was already in the old one. */
interface Kept {
  /** Where it is now. */
  at: number;
  /** Where it was. */
  from: number;
  length: number;
}

/** Returns a function that tells where a part of the new document was in the old one. Null if it is new. */
export function originsOf({ before, after, steps }: EditorSteps): (place: number) => number | null {
  const pieces = piecesAfter(before.content.size, steps);
  const kept: Kept[] = [];
  const inserted: Line[] = [];
  let at = 0;
  for (const { from, length } of pieces) {
    if (from === null) inserted.push(...linesIn(after, at, at + length));
    else kept.push({ at, from, length });
    at += length;
  }

  const removed: Line[] = [];
  let end = 0;
  for (const { from, length } of kept.toSorted((a, b) => a.from - b.from)) {
    removed.push(...linesIn(before, end, from));
    end = from + length;
  }
  removed.push(...linesIn(before, end, before.content.size));
  // What was dragged is removed in one place and inserted in another, in whole lines.
  const removedByText = Map.groupBy(removed.toReversed(), ({ text }) => text);
  for (const line of inserted) {
    const old = removedByText.get(line.text)?.pop();
    const start = line.hasStart && old?.hasStart ? 1 : 0;
    if (old) kept.push({ at: line.at - start, from: old.at - start, length: line.text.length + start });
  }
  kept.sort((a, b) => a.at - b.at);

  return (place) => {
    let [low, high] = [0, kept.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      if (kept[middle]!.at <= place) low = middle + 1;
      else high = middle;
    }
    const found = kept[low - 1];
    return found && place < found.at + found.length ? found.from + place - found.at : null;
  };
}

interface Piece {
  /** Where the piece was in the old document. Null if it is new. */
  from: number | null;
  length: number;
}

function piecesAfter(size: number, steps: readonly Step[]): Piece[] {
  const pieces: Piece[] = [{ from: 0, length: size }];
  // The steps are mostly in the order of the document, so each search goes on from the last place.
  let [index, start] = [0, 0];

  /** Makes a piece begin at this place, and returns its index. */
  function cutAt(place: number): number {
    while (start > place) start -= pieces[--index]!.length;
    while (index < pieces.length && start + pieces[index]!.length <= place) start += pieces[index++]!.length;
    if (start === place) return index;
    const { from, length } = pieces[index]!;
    const first = place - start;
    pieces.splice(
      index,
      1,
      { from, length: first },
      { from: from === null ? null : from + first, length: length - first },
    );
    start = place;
    return ++index;
  }

  for (const step of steps)
    step.getMap().forEach((oldStart, oldEnd, newStart, newEnd) => {
      const [oldLength, length] = [oldEnd - oldStart, newEnd - newStart];
      // This step only replaces the beginning and the end of a block, for example if a line becomes a heading.
      if (step instanceof ReplaceAroundStep && oldLength === length) return;
      const first = cutAt(newStart);
      const last = cutAt(newStart + oldLength);
      pieces.splice(first, last - first, ...(length > 0 ? [{ from: null, length }] : []));
      [index, start] = [first, newStart];
    });
  return pieces;
}

interface Line {
  /** The position of the line's first letter. */
  at: number;
  text: string;
  /** Whether the range also contains the beginning of the line. */
  hasStart: boolean;
}

function linesIn(doc: Node, from: number, to: number): Line[] {
  const lines: Line[] = [];
  if (from === to) return lines;
  doc.nodesBetween(from, to, (node, pos) => {
    if (!node.isTextblock) return true;
    const at = Math.max(from, pos + 1);
    const text = doc.textBetween(at, Math.max(at, Math.min(to, pos + 1 + node.content.size)), '', '\uFFFC');
    const hasStart = from <= pos;
    if (text || hasStart) lines.push({ at, text, hasStart });
    return false;
  });
  return lines;
}
