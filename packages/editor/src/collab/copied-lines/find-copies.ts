import type { Schema } from '@tiptap/pm/model';
import * as Y from 'yjs';
import type { CopiedLetters, Copy } from './copied-letters';
import { follows, shifted, typeOf } from './yjs-items';

/** Represents the beginning of a line, before its letters. */
const LINE = '\n';
/** Represents a picture or another element that is not text. */
const THING = '\uFFFC';
/** Separates letters that were not next to each other. */
const GAP = '\0';
/** Follows the last letter of a text. */
const END = '\u0001';
/** What may be before and after a whole piece. The empty text is the start or the end of all deleted text. */
const EDGES = ['', LINE, GAP, END];

/**
 * How many letters the searches for copied parts may read altogether. More would only be needed if a whole body is
 * replaced. Then the remaining parts do not count as copies.
 */
const MOST_READ = 2_000_000;

interface Piece {
  /** The new line that begins with this text. */
  line: Y.ID | null;
  words: string;
  id: Y.ID;
  text: Y.Item['parent'];
}

interface Letters {
  text: string;
  /** The ids of the letters, one for each. */
  ids: Y.ID[];
  /** The Yjs text of each letter. */
  texts: Y.Item['parent'][];
}

/**
 * Returns the text that this transaction has deleted and that this window has written again since `firstClock`. Text
 * counts as a copy if more than half of its letters are the deleted ones.
 */
export function findCopies(
  transaction: Y.Transaction,
  { isCopy }: CopiedLetters,
  firstClock: number,
  schema: Schema,
): Copy[] {
  const { doc, deleteSet } = transaction;
  if (deleteSet.clients.size === 0 || Y.getState(doc.store, doc.clientID) === firstClock) return [];
  const written = writtenSince(doc, firstClock, schema).filter(({ id }) => !isCopy(id));
  if (written.length === 0) return [];
  const deleted = deletedIn(transaction, schema);
  const copies: Copy[] = [];
  const used = new Set<number>();
  let next = 0;
  let read = 0;

  /**
   * Copies are usually in the same order as the originals, so the search continues after the last match. Words that
   * replace others in the same text were typed.
   */
  function find(words: string, text: Piece['text'], isWanted = (_at: number) => true): number {
    for (const start of [next, 0])
      for (let at = deleted.text.indexOf(words, start); at >= 0; at = deleted.text.indexOf(words, at + 1))
        if (!used.has(at) && deleted.texts[at] !== text && isWanted(at)) return at;
    return -1;
  }

  /** Returns the longest beginning of this text that also occurs in the deleted text. */
  function copiedStart(words: string, text: Piece['text']): string {
    read += deleted.text.length;
    if (read > MOST_READ) return '';
    let [found, missing] = [0, words.length + 1];
    while (missing - found > 1) {
      const middle = (found + missing) >> 1;
      if (find(words.slice(0, middle), text) >= 0) found = middle;
      else missing = middle;
    }
    return words.slice(0, found);
  }

  function copiedParts({ words, text }: Piece): [from: number, part: string][] {
    if (find(words, text) >= 0) return [[0, words]];
    const parts: [from: number, part: string][] = [];
    for (let from = 0; from < words.length;) {
      const part = copiedStart(words.slice(from), text);
      if (part) parts.push([from, part]);
      from += part.length || 1;
    }
    const copied = parts.reduce((sum, [, part]) => sum + part.length, 0);
    return copied * 2 > words.length ? parts : [];
  }

  function note(id: Y.ID, at: number, length: number): void {
    for (let index = 0; index < length; index++) {
      used.add(at + index);
      const original = deleted.ids[at + index]!;
      const last = copies.at(-1);
      const goesOn = last && follows(shifted(id, index), last.id, last.length);
      if (goesOn && follows(original, last.original, last.length)) last.length++;
      else copies.push({ id: shifted(id, index), original, length: 1, reachesEnd: false });
    }
    next = at + length;
    copies.at(-1)!.reachesEnd = deleted.text[next] === END;
  }

  function noteWords({ line, id }: Piece, from: number, at: number, length: number): void {
    const lineStart = deleted.text.lastIndexOf(LINE, at);
    const isOfLine = lineStart >= 0 && !used.has(lineStart) && isWhole(deleted.text.slice(lineStart, at));
    if (line && from === 0 && isOfLine) note(line, lineStart, 1);
    note(shifted(id, from), at, length);
  }

  /** The same words may also occur inside another line, so a piece is first compared with whole pieces. */
  function matchWhole(piece: Piece): boolean {
    const { length } = piece.words;
    const isEdge = (at: number) => EDGES.includes(deleted.text.charAt(at));
    const at = find(piece.words, piece.text, (start) => isEdge(start - 1) && isEdge(start + length));
    if (at >= 0) noteWords(piece, 0, at, length);
    return at >= 0;
  }

  function matchParts(piece: Piece): void {
    for (const [from, part] of copiedParts(piece)) {
      const at = find(part, piece.text);
      if (at >= 0) noteWords(piece, from, at, part.length);
    }
  }

  const others = written.filter((piece) => piece.words && !matchWhole(piece));
  next = 0;
  others.forEach(matchParts);
  for (const { line, words } of written)
    if (line && !words && find(LINE, null) >= 0) note(line, find(LINE, null), 1);
  return copies;
}

function writtenSince(doc: Y.Doc, firstClock: number, schema: Schema): Piece[] {
  const pieces: Piece[] = [];
  const structs = doc.store.clients.get(doc.clientID)!;
  for (const item of structs.slice(Y.findIndexSS(structs, firstClock))) {
    if (!(item instanceof Y.Item) || item.deleted || item.parentSub !== null) continue;
    const { id, parent: text } = item;
    const words = wordsOf(item, schema);
    const last = pieces.at(-1);
    if (words === LINE) pieces.push({ line: id, words: '', id, text });
    else if (words && last?.line && !last.words) Object.assign(last, { words, id, text });
    else if (words) pieces.push({ line: null, words, id, text });
  }
  return pieces;
}

function deletedIn({ changed, deleteSet, beforeState }: Y.Transaction, schema: Schema): Letters {
  const letters: Letters = { text: '', ids: [], texts: [] };
  function push(words: string, { id, parent }: Y.Item): void {
    letters.text += words;
    for (let at = 0; at < words.length; at++) {
      letters.ids.push(shifted(id, at));
      letters.texts.push(parent);
    }
  }
  function add(item: Y.Item): void {
    if (!Y.isDeleted(deleteSet, item.id)) return;
    push(wordsOf(item, schema), item);
    for (let child = typeOf(item)?._start; child; child = child.right) add(child);
  }
  for (const parent of changed.keys())
    for (let item = parent._start; item; item = item.right) {
      const isOld = item.id.clock < (beforeState.get(item.id.client) ?? 0);
      if (isOld) add(item);
      if (!item.deleted) push(GAP, item);
      else if (!item.right) push(END, item);
    }
  return letters;
}

function wordsOf(item: Y.Item, { nodes }: Schema): string {
  if (item.content instanceof Y.ContentString) return item.content.str;
  const type = typeOf(item);
  const node = type instanceof Y.XmlElement && nodes[type.nodeName];
  return node && node.isTextblock ? LINE : node && node.isLeaf ? THING : '';
}

const isWhole = (text: string) => !text.includes(GAP) && !text.includes(END);
