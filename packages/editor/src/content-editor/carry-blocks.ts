import type { Range } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';
import { changeMapping } from './change-mapping';

/**
 * Adjusts a range of whole blocks to changes. Returns null if it no longer has the same blocks, because one was
 * deleted, split or joined, or another one was inserted between them.
 */
export function carryBlocks(range: Range, transactions: readonly Transaction[]): Range | null {
  let { from, to } = range;
  for (const transaction of transactions) {
    if (!transaction.docChanged) continue;
    const count = blocksBetween(transaction.before, from, to);
    const mapping = changeMapping(transaction);
    from = mapping.map(from, 1);
    to = mapping.map(to, -1);
    if (count === 0 || blocksBetween(transaction.doc, from, to) !== count) return null;
  }
  return { from, to };
}

function blocksBetween(doc: Node, from: number, to: number): number {
  if (from >= to || to > doc.content.size) return 0;
  const [$from, $to] = [doc.resolve(from), doc.resolve(to)];
  return $from.sameParent($to) && !$from.parent.inlineContent ? $to.index() - $from.index() : 0;
}
