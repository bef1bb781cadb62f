import type { Node } from '@tiptap/pm/model';
import * as Y from 'yjs';
import type { Copy } from './copied-letters';
import { type EditorSteps, originsOf } from './editor-steps';
import { follows, parentsOf, shifted, typeOf } from './yjs-items';

/**
 * Returns the letters and lines that this transaction has deleted and written again, because the binding cannot move
 * them. The steps of the editor tell which ones they are.
 */
export function findCopies(transaction: Y.Transaction, edit: EditorSteps, body: Y.XmlFragment): Copy[] {
  const { beforeState, changed, deleteSet, doc } = transaction;
  const firstClock = beforeState.get(doc.clientID) ?? 0;
  if (deleteSet.clients.size === 0 || Y.getState(doc.store, doc.clientID) === firstClock) return [];
  const isNew = ({ id }: Y.Item) => id.client === doc.clientID && id.clock >= firstClock;
  const isDeleted = ({ id }: Y.Item) => Y.isDeleted(deleteSet, id);
  const wasThere = (item: Y.Item) => !isNew(item) && (!item.deleted || isDeleted(item));
  const changedParts = new Set(
    [...changed.keys()].flatMap(({ _item }) => (_item ? [_item, ...parentsOf(_item)] : [])),
  );

  /** The deleted letters, by their old place. */
  const old = new Map<number, { id: Y.ID; letter: string; isLast: boolean }>();
  const oldPlaces = new Map<Y.Item, number>();
  visitParts(body, edit.before, 0, {
    isThere: wasThere,
    mayContain: (item) => isDeleted(item) || changedParts.has(item),
    visit(item, words, place) {
      if (!isDeleted(item)) return void oldPlaces.set(item, place);
      let next = item.right;
      while (next && (!next.countable || (next.deleted && !isDeleted(next)))) next = next.right;
      for (let at = 0; at < words.length; at++) {
        const isLast = !next && at === words.length - 1;
        old.set(place + at, { id: shifted(item.id, at), letter: words[at]!, isLast });
      }
    },
  });
  if (old.size === 0) return [];

  const written: { id: Y.ID; words: string; place: number }[] = [];
  /** Where the letters are that the binding has kept, by their old place. */
  const kept = new Map<number, number>();
  visitParts(body, edit.after, 0, {
    isThere: ({ deleted }) => !deleted,
    mayContain: (item) => isNew(item) || changedParts.has(item),
    visit(item, words, place) {
      if (isNew(item)) written.push({ id: item.id, words, place });
      const oldPlace = oldPlaces.get(item);
      if (oldPlace !== undefined)
        for (let at = 0; at < words.length; at++) kept.set(oldPlace + at, place + at);
    },
  });

  const originOf = originsOf(edit);
  /** The binding may keep a letter in place of an equal one. Then that one is the original. */
  function originalOf(place: number) {
    let from = originOf(place);
    while (from !== null && kept.has(from)) {
      const next = kept.get(from)!;
      kept.delete(from);
      from = originOf(next);
    }
    return from === null ? undefined : old.get(from);
  }
  const copies: Copy[] = [];
  for (const { id, words, place } of written)
    for (let at = 0; at < words.length; at++) {
      const original = originalOf(place + at);
      if (original?.letter === words[at]) addCopy(copies, shifted(id, at), original!.id, original!.isLast);
    }
  return copies;
}

/**
 * If two texts stand next to each other, the binding adds the letters of the second one to the first one, and deletes
 * the second one in the next transaction. Returns these letters.
 */
export function copiesOfJoin({ deleteSet, changed }: Y.Transaction): Copy[] {
  const copies: Copy[] = [];
  const isDeleted = ({ id }: Y.Item) => Y.isDeleted(deleteSet, id);
  for (const { _start } of changed.keys())
    for (let item = _start; item; item = item.right) {
      const [text, joined] = [typeOf(item), item.left && typeOf(item.left)];
      if (!(text instanceof Y.XmlText && joined instanceof Y.XmlText && isDeleted(item))) continue;
      const originals = lettersOf(text, isDeleted);
      const written = lettersOf(joined, ({ deleted }) => !deleted).slice(-originals.length);
      if (!originals.every(({ letter }, at) => letter === written[at]?.letter)) continue;
      for (const [at, { id }] of originals.entries())
        addCopy(copies, written[at]!.id, id, at === originals.length - 1);
    }
  return copies;
}

function lettersOf(text: Y.XmlText, isThere: (item: Y.Item) => boolean): { id: Y.ID; letter: string }[] {
  const letters: { id: Y.ID; letter: string }[] = [];
  for (let item = text._start; item; item = item.right)
    if (item.content instanceof Y.ContentString && isThere(item))
      for (let at = 0; at < item.length; at++)
        letters.push({ id: shifted(item.id, at), letter: item.content.str[at]! });
  return letters;
}

function addCopy(copies: Copy[], id: Y.ID, original: Y.ID, reachesEnd: boolean): void {
  const last = copies.at(-1);
  if (last && follows(id, last.id, last.length) && follows(original, last.original, last.length)) {
    last.length++;
    last.reachesEnd = reachesEnd;
  } else copies.push({ id, original, length: 1, reachesEnd });
}

interface Visitor {
  isThere(item: Y.Item): boolean;
  /** Whether anything to be visited may be inside of this element. */
  mayContain(item: Y.Item): boolean;
  /** Is called for each text, line, picture and the like, with its place in the editor's document. */
  visit(item: Y.Item, words: string, place: number): void;
}

/** `node` is what the editor shows for `parent`, and `start` is the place of its content. */
function visitParts(parent: Y.XmlFragment, node: Node, start: number, visitor: Visitor): void {
  let [place, index] = [start, 0];
  for (let item = parent._start; item; item = item.right) {
    if (!visitor.isThere(item)) continue;
    const type = typeOf(item);
    if (type instanceof Y.XmlText) {
      for (let letters = type._start; letters; letters = letters.right)
        if (letters.content instanceof Y.ContentString && visitor.isThere(letters)) {
          visitor.visit(letters, letters.content.str, place);
          place += letters.length;
        }
      continue;
    }
    while (node.maybeChild(index)?.isText) index++;
    const child = node.maybeChild(index++);
    if (!type || !child) return;
    if (child.isTextblock || child.isLeaf) visitor.visit(item, child.isLeaf ? THING : LINE, place);
    if (child.type.name === type.nodeName && visitor.mayContain(item))
      visitParts(type, child, place + 1, visitor);
    place += child.nodeSize;
  }
}

/** Represents a line itself, before its letters. */
const LINE = '\n';
/** Represents a picture or another element that is not text. */
const THING = '\uFFFC';
