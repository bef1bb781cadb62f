import type { Schema } from '@tiptap/pm/model';
import * as Y from 'yjs';
import type { CopiedLetters, Copy } from './copied-letters';
import { isCell, parentsOf, type Place, shifted, typeOf, writeCopy } from './yjs-items';

/**
 * Writes these items again. Letters are written next to the copies of their neighbours, or, if the line was deleted,
 * into a new line in its old place. Returns what was written.
 */
export function writeAgain(
  transaction: Y.Transaction,
  items: readonly Y.Item[],
  letters: CopiedLetters,
  schema: Schema,
): Copy[] {
  const { doc } = transaction;
  const { store } = doc;
  const written = new Map<Y.Item, Y.Item>();
  const copies: Copy[] = [];

  function write(item: Y.Item, place: Place): Y.Item {
    const copy = writeCopy(transaction, item, place);
    written.set(item, copy);
    copies.push({ id: copy.id, original: item.id, length: item.length, reachesEnd: false });
    return copy;
  }

  /**
   * Returns the item that ends with what now exists in place of this letter or element, or the one that begins with it.
   * This may be one half of an emoji, which Yjs would destroy if both ends were cut.
   */
  function livingOf(id: Y.ID, begins = false): Y.Item | null {
    const copy = letters.keptCopyOf(id);
    const isKnown = copy.clock < Y.getState(store, copy.client);
    if (!isKnown || Y.getItem(store, copy).deleted) return null;
    return begins ? Y.getItemCleanStart(transaction, copy) : Y.getItemCleanEnd(transaction, store, copy);
  }

  /** Returns what now exists in place of this item. The copy of a list or a cell is found by its content. */
  function replacementOf(item: Y.Item): Y.Item | null {
    const direct = written.get(item) ?? livingOf(item.lastId);
    if (direct) return direct;
    for (let child = typeOf(item)?._start; child; child = child.right) {
      const found = replacementOf(child);
      if (found && typeOf(found)?.nodeName === typeOf(child)?.nodeName) return parentsOf(found)[0] ?? null;
    }
    return null;
  }

  /** Returns the place next to the nearest letter of the line that still exists anywhere. */
  function placeInText(item: Y.Item): Place | null {
    const line = parentsOf(item).find((parent) => isLine(parent, schema));
    const ids = line ? idsIn(line) : [];
    const at = ids.findIndex((id) => Y.compareIDs(id, item.id));
    const isLetter = (found: Y.Item | null | undefined) => found?.parent instanceof Y.XmlText;
    for (let index = at - 1; index >= 0; index--) {
      const left = written.get(Y.getItem(store, ids[index]!)) ?? livingOf(ids[index]!);
      if (isLetter(left)) return { parent: left!.parent as Y.XmlElement, left: left! };
    }
    for (const id of ids.slice(at + item.length)) {
      const right = livingOf(id, true);
      if (isLetter(right)) return { parent: right!.parent as Y.XmlElement, left: right!.left };
    }
    return null;
  }

  /** Returns the place where the item was, or the place after the copy of the item before it. */
  function placeFor(item: Y.Item): Place {
    const [above] = parentsOf(item);
    const outside = above && !replacementOf(above) && placeOutside(above);
    if (outside) return outside;
    const parent = above ? typeOf(livingOrNew(above))! : (item.parent as Y.XmlElement);
    for (let left: Y.Item | null = item; left; left = left.left) {
      const found = left.parent === parent ? left : replacementOf(left);
      if (found?.parent === parent) return { parent, left: found };
    }
    return { parent, left: null };
  }

  function livingOrNew(element: Y.Item): Y.Item {
    if (!element.deleted) return element;
    const existing = replacementOf(element) ?? textBeside(element);
    if (existing) return existing;
    const copy = write(element, placeFor(element));
    // An undo that restores the cell must restore its lines too, and not search for them outside.
    if (parentsOf(element).some(placeOutside)) copies.pop();
    return copy;
  }

  /**
   * If this is a deleted cell, returns the place for what was typed in it: the end of the cell beside it, or after the
   * table if the whole row was deleted. A new cell would push the others of its row out of their columns.
   */
  function placeOutside(cell: Y.Item): Place | null {
    if (!cell.deleted || !isCell(cell, schema)) return null;
    for (const side of ['left', 'right'] as const)
      for (let beside = cell[side]; beside; beside = beside[side])
        if (!beside.deleted) return { parent: typeOf(beside)!, left: lastIn(beside) };
    const [, table] = parentsOf(cell);
    return table && !table.deleted ? { parent: table.parent as Y.XmlElement, left: table } : null;
  }

  /** Only the words of a cell are written outside of it, but neither its empty lines nor the cell itself. */
  const isOfLostCell = (item: Y.Item): boolean =>
    schema.nodes[typeOf(item)?.nodeName ?? '']?.isBlock === true &&
    [item, ...parentsOf(item)].some((each) => !replacementOf(each) && placeOutside(each));

  /**
   * If there were three texts next to each other, the binding would lose the last one. So letters are added to an
   * existing text.
   */
  function textBeside(element: Y.Item): Y.Item | null {
    if (!(typeOf(element) instanceof Y.XmlText)) return null;
    let child = typeOf(livingOrNew(parentsOf(element)[0]!))!._start;
    while (child && (child.deleted || !(typeOf(child) instanceof Y.XmlText))) child = child.right;
    return child;
  }

  /** A line of code cannot contain a line break or a picture. No editor could draw it. */
  function mayHold({ nodeName }: Y.XmlElement, item: Y.Item): boolean {
    const [line, thing] = [schema.nodes[nodeName], schema.nodes[typeOf(item)?.nodeName ?? '']];
    return !line?.isTextblock || !thing || line.contentMatch.matchType(thing) !== null;
  }

  const ordered = inOrder(items).map(({ id, length }) => ({ id, end: id.clock + length }));
  for (const { id, end } of ordered)
    for (let at = id.clock, item: Y.Item; at < end; at += item.length) {
      item = Y.getItem(store, Y.createID(id.client, at));
      if (written.has(item) || typeOf(item) instanceof Y.XmlText || isOfLostCell(item)) continue;
      const place = (!typeOf(item) && placeInText(item)) || placeFor(item);
      if (mayHold(place.parent, item)) write(item, place);
    }
  return copies;
}

const isLine = (item: Y.Item, { nodes }: Schema) => nodes[typeOf(item)!.nodeName]?.isTextblock === true;

function lastIn(element: Y.Item): Y.Item | null {
  let last = typeOf(element)!._start;
  while (last?.right) last = last.right;
  return last;
}

/** Returns the ids of the letters and other elements in a line, in their order. */
function idsIn(line: Y.Item): Y.ID[] {
  const ids: Y.ID[] = [];
  for (let item = typeOf(line)!._start; item; item = item.right) {
    if (typeOf(item) instanceof Y.XmlText) ids.push(...idsIn(item));
    else for (let at = 0; at < item.length; at++) ids.push(shifted(item.id, at));
  }
  return ids;
}

/** Sorts the items in the order of the body. */
function inOrder(items: readonly Y.Item[]): Y.Item[] {
  const wanted = new Set(items);
  const ordered: Y.Item[] = [];
  function visit(item: Y.Item): void {
    if (wanted.has(item)) ordered.push(item);
    for (let child = typeOf(item)?._start; child; child = child.right) visit(child);
  }
  const roots = items.map((item) => parentsOf(item).findLast(({ deleted }) => deleted) ?? item);
  new Set(roots).forEach(visit);
  return ordered;
}
