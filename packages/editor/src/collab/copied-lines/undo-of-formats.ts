import * as Y from 'yjs';
import type { CopiedLetters, Copy } from './copied-letters';
import { shifted } from './yjs-items';

type Step = Y.UndoManager['undoStack'][number];

/** Letters whose format was changed by this window. */
interface Formatted {
  id: Y.ID;
  length: number;
  name: string;
  before: unknown;
  /**
   * One of the format marks around the letters that the change has written or deleted. It shows to which undo step
   * the change belongs.
   */
  mark: { id: Y.ID; isNew: boolean };
}

export interface UndoOfFormats {
  /** Must be called for each transaction of this window. */
  note(transaction: Y.Transaction): void;
  /** Restores the old format of the letters' copies. Returns false if there is nothing to do. */
  undo(step: Step, transaction: Y.Transaction): boolean;
  /** Gives letters that an undo has written again the format that they had when this window deleted them. */
  restore(copies: readonly Copy[], transaction: Y.Transaction): void;
}

/**
 * Lets an undo also reach text that another person has split, joined or moved meanwhile. Yjs then deletes the old text
 * and writes a copy. It stores formats as marks between the letters, and its own undo only changes the marks of the
 * deleted text.
 */
export function followFormats({ keptCopyOf }: CopiedLetters): UndoOfFormats {
  const changes: Formatted[] = [];
  const deletedLetters: { id: Y.ID; length: number; format: Record<string, unknown> }[] = [];

  function noteIn(text: Y.XmlText, { beforeState, deleteSet }: Y.Transaction): void {
    const [before, after] = [new Map<string, unknown>(), new Map<string, unknown>()];
    const marks = new Map<string, Formatted['mark']>();
    for (let item = text._start; item; item = item.right) {
      const { id, length, content, deleted } = item;
      const isNew = id.clock >= (beforeState.get(id.client) ?? 0);
      const wasThere = !isNew && (!deleted || Y.isDeleted(deleteSet, id));
      if (content instanceof Y.ContentFormat) {
        const { key, value } = content;
        if (wasThere) before.set(key, value);
        if (!deleted) after.set(key, value);
        if (wasThere === deleted) marks.set(key, { id, isNew });
      } else if (wasThere && deleted) {
        if (item.countable) deletedLetters.push({ id, length, format: Object.fromEntries(before) });
      } else if (wasThere)
        for (const [name, mark] of marks) {
          const old = before.get(name) ?? null;
          if (old !== (after.get(name) ?? null)) changes.push({ id, length, name, before: old, mark });
        }
    }
  }

  return {
    note(transaction) {
      for (const text of transaction.changed.keys()) if (text instanceof Y.XmlText) noteIn(text, transaction);
    },

    undo({ insertions, deletions }, { doc: { store } }) {
      let isAny = false;
      for (const { id, length, name, before, mark } of changes.toReversed()) {
        if (!Y.isDeleted(mark.isNew ? insertions : deletions, mark.id)) continue;
        for (let from = 0, to = 0; from < length; from = to) {
          const copy = keptCopyOf(shifted(id, from));
          const isNext = (at: number) =>
            Y.compareIDs(keptCopyOf(shifted(id, at)), shifted(copy, at - from)) &&
            newestOf(Y.getItem(store, shifted(id, at)), store).deleted;
          while (to < length && isNext(to)) to++;
          if (to === from) to++;
          else isAny = formatCopy(store, copy, to - from, { [name]: before }) || isAny;
        }
      }
      return isAny;
    },

    restore(copies, { doc: { store } }) {
      for (const { id, original, length } of copies)
        for (const { id: first, length: count, format } of deletedLetters) {
          const from = Math.max(first.clock, original.clock);
          const to = Math.min(first.clock + count, original.clock + length);
          if (first.client !== original.client || from >= to) continue;
          const copy = shifted(id, from - original.clock);
          formatCopy(store, copy, to - from, { ...noFormatOf(Y.getItem(store, copy)), ...format });
        }
    },
  };
}

/** Returns each format that occurs in the text of this letter, as removed. */
function noFormatOf({ parent }: Y.Item): Record<string, null> {
  const none: Record<string, null> = {};
  for (let item = (parent as Y.XmlText)._start; item; item = item.right)
    if (item.content instanceof Y.ContentFormat && !item.deleted) none[item.content.key] = null;
  return none;
}

function formatCopy(
  store: Y.Doc['store'],
  { client, clock }: Y.ID,
  length: number,
  format: Record<string, unknown>,
): boolean {
  if (clock >= Y.getState(store, client)) return false;
  const { parent } = Y.getItem(store, Y.createID(client, clock));
  if (!(parent instanceof Y.XmlText)) return false;
  const parts: [place: number, length: number][] = [];
  let place = 0;
  for (let item = parent._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue;
    const from = Math.max(clock - item.id.clock, 0);
    const to = Math.min(clock + length - item.id.clock, item.length);
    if (item.id.client === client && from < to) parts.push([place + from, to - from]);
    place += item.length;
  }
  for (const part of parts) parent.format(...part, format);
  return parts.length > 0;
}

/** Returns the item that the latest undo or redo has created in place of this one. */
export function newestOf(item: Y.Item, store: Y.Doc['store']): Y.Item {
  let newest = item;
  while (newest.redone) newest = Y.getItem(store, newest.redone);
  return newest;
}
