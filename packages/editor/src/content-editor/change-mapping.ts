import { Fragment, type Node } from '@tiptap/pm/model';
import type { Selection, Transaction } from '@tiptap/pm/state';
import { StepMap, type Mappable } from '@tiptap/pm/transform';
import { isUndoOrRedo, SHARED_BODY_META } from '@velmora/core/document/body-transaction';

/**
 * If there are more comparisons than this, for example because a whole body was replaced, changed blocks are not
 * matched.
 */
const MOST_COMPARISONS = 2500;

const mappings = new WeakMap<Transaction, Mappable>();

/**
 * Whether a transaction updates the editor from the shared body, after a change by somebody else or after an undo.
 */
export function comesFromSharedBody(transaction: Transaction): boolean {
  return transaction.getMeta(SHARED_BODY_META) !== undefined;
}

/**
 * Whether a transaction contains somebody else's change. The person's own undo also comes from the shared body, but
 * does not count.
 */
export function comesFromOthers(transaction: Transaction): boolean {
  return comesFromSharedBody(transaction) && !isUndoOrRedo(transaction);
}

/**
 * Returns the mapping for adjusting positions to a transaction. Must be used instead of `transaction.mapping` for
 * every position that is stored for some time. The Yjs binding replaces whole blocks at each change, which would move
 * a position out of its block.
 */
export function changeMapping(transaction: Transaction): Mappable {
  if (!transaction.docChanged || !comesFromSharedBody(transaction)) return transaction.mapping;
  let mapping = mappings.get(transaction);
  if (!mapping) {
    mapping = new StepMap(changesOf(transaction.before.children, transaction.doc.children, 0).flat());
    mappings.set(transaction, mapping);
  }
  return mapping;
}

/** Returns what a selection has become by these changes. */
export const carrySelection = (selection: Selection, transactions: readonly Transaction[]): Selection =>
  transactions.reduce((carried, each) => carried.map(each.doc, changeMapping(each)), selection);

/** Returns the new position of the picture or other node at `pos`, or null if it was deleted. */
export function carryNode(pos: number, transactions: readonly Transaction[]): number | null {
  let at = pos;
  const isDeleted = transactions.some((each) => {
    const { pos: next, deleted } = changeMapping(each).mapResult(at);
    at = next;
    return deleted;
  });
  return isDeleted ? null : at;
}

/** A changed range in the format of a step map. */
type Change = [start: number, oldSize: number, newSize: number];

/**
 * Returns the index of the new node that corresponds to an old one. The search begins at the index `from`. Returns -1
 * if there is none.
 */
type FindPartner = (node: Node, from: number) => number;

function changesOf(before: readonly Node[], after: readonly Node[], start: number): Change[] {
  // The binding keeps the objects of unchanged blocks, so only the parts between them need to be compared.
  const indexes = new Map(after.map((node, index) => [node, index]));
  return changesAround(before, after, start, (node) => indexes.get(node) ?? -1, changesOfStretch);
}

function changesOfStretch(before: readonly Node[], after: readonly Node[], start: number): Change[] {
  const inPlace = before.length === after.length && before.every(({ type }, at) => type === after[at]?.type);
  const rough = roughChange(before, after, start);
  // A plain insertion or deletion, such as a line that was split or joined, is already exact. But if there are as many
  // blocks as before, a line was inserted inside of one of them, and could be taken for a part of the next one.
  const isExact = !inPlace && rough.every(([, oldSize, newSize]) => oldSize === 0 || newSize === 0);
  if (isExact || before.length * after.length > MOST_COMPARISONS) return rough;

  const findPartner: FindPartner = (node, from) => (inPlace ? from : mostAlike(node, after, from));
  return changesAround(before, after, start, findPartner, roughChange);
}

/** Matches old nodes with new ones in their order, and compares each pair and each part between two pairs. */
function changesAround(
  before: readonly Node[],
  after: readonly Node[],
  start: number,
  findPartner: FindPartner,
  compareStretch: typeof changesOf,
): Change[] {
  const changes: Change[] = [];
  let stretch = { nodes: [] as Node[], start, next: 0 };
  let pos = start;
  for (const node of before) {
    const index = findPartner(node, stretch.next);
    if (index < stretch.next) {
      stretch.nodes.push(node);
    } else {
      changes.push(...compareStretch(stretch.nodes, after.slice(stretch.next, index), stretch.start));
      const partner = after[index]!;
      const compareInside = node.isTextblock ? roughChange : changesOf;
      if (partner !== node) changes.push(...compareInside(node.children, partner.children, pos + 1));
      stretch = { nodes: [], start: pos + node.nodeSize, next: index + 1 };
    }
    pos += node.nodeSize;
  }
  return [...changes, ...compareStretch(stretch.nodes, after.slice(stretch.next), stretch.start)];
}

/**
 * Returns the index of the node of the same type whose beginning and end have the most in common with this one. Returns
 * -1 if none has at least half in common.
 */
function mostAlike({ type, content }: Node, candidates: readonly Node[], from: number): number {
  let best = { index: -1, shared: 0 };
  candidates.forEach((candidate, index) => {
    if (index < from || candidate.type !== type) return;
    const shared = content.size - (roughChange(content.content, candidate.children, 0)[0]?.[1] ?? 0);
    const isAlike = 2 * shared >= Math.min(content.size, candidate.content.size);
    if (isAlike && shared > best.shared) best = { index, shared };
  });
  return best.index;
}

/** Returns the single range between the common beginning and the common end of two lists of nodes. */
function roughChange(oldNodes: readonly Node[], newNodes: readonly Node[], start: number): Change[] {
  const [before, after] = [Fragment.from(oldNodes), Fragment.from(newNodes)];
  const from = before.findDiffStart(after);
  const end = before.findDiffEnd(after);
  if (from === null || !end) return [];
  // With repeated content ("aa" to "aaa"), the common beginning and the common end overlap.
  const overlap = Math.max(0, from - Math.min(end.a, end.b));
  return [[start + from, end.a + overlap - from, end.b + overlap - from]];
}
