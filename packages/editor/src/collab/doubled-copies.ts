import * as Y from 'yjs';

/** Two copies of the same words meet within moments, or not at all. */
const COPIES_REMEMBERED = 20;

/**
 * Yjs cannot move words: to split a line or to change its kind, it deletes them and writes a copy. When two people do
 * so at the same moment, both copies arrive, and the words would stand twice. So the window with the higher client id
 * takes its own copy away again, unless the words in it have changed since. No other window does, or both could go.
 */
export function dropDoubledCopies(doc: Y.Doc, origin: string): void {
  let copies: Y.Item[] = [];

  // Before the editor hears of the other copy, so that it draws one change and finds the caret's place in that copy.
  doc.on('beforeObserverCalls', (transaction: Y.Transaction) => {
    const added = blocksAddedIn(transaction);
    if (transaction.local) {
      const isCopy = transaction.deleteSet.clients.size > 0;
      if (isCopy)
        copies = [...added.filter((block) => wordsOf(block)), ...copies].slice(0, COPIES_REMEMBERED);
      return;
    }
    const doubled = copies.filter((mine) => !mine.deleted && added.some((theirs) => yieldsTo(mine, theirs)));
    if (doubled.length > 0)
      Y.transact(doc, (removal) => doubled.forEach((block) => block.delete(removal)), origin);
  });
}

/** Blocks within an added block are left out. */
function blocksAddedIn({ changed, beforeState }: Y.Transaction): Y.Item[] {
  const added: Y.Item[] = [];
  for (const parent of changed.keys()) {
    if (!(parent instanceof Y.XmlFragment)) continue;
    for (let item = parent._start; item; item = item.right)
      if (!item.deleted && item.id.clock >= (beforeState.get(item.id.client) ?? 0)) added.push(item);
  }
  return added;
}

const yieldsTo = (mine: Y.Item, theirs: Y.Item): boolean =>
  theirs.id.client < mine.id.client &&
  theirs.parent === mine.parent &&
  Y.compareIDs(theirs.origin, mine.origin) &&
  Y.compareIDs(theirs.rightOrigin, mine.rightOrigin) &&
  wordsOf(theirs) === wordsOf(mine);

function wordsOf({ content }: Y.Item): string {
  return content instanceof Y.ContentType ? textOf(content.type) : '';
}

function textOf(part: unknown): string {
  if (part instanceof Y.XmlText)
    return part
      .toDelta()
      .map(({ insert }: { insert: unknown }) => insert)
      .join('');
  return part instanceof Y.XmlFragment ? part.toArray().map(textOf).join('') : '';
}
