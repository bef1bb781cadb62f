import { Fragment, type Node } from '@tiptap/pm/model';
import type { Transaction } from '@tiptap/pm/state';
import { StepMap, type Mappable } from '@tiptap/pm/transform';

/** The name under which the Yjs binding marks its transactions. Its key is not imported: that would load Yjs. */
const SHARED_BODY_META = 'y-sync$';

const mappings = new WeakMap<Transaction, Mappable>();

/** Whether a transaction redraws the editor from a live body: after somebody else's change, or after an undo. */
export function comesFromSharedBody(transaction: Transaction): boolean {
  return transaction.getMeta(SHARED_BODY_META) !== undefined;
}

/**
 * Carries positions through a transaction. Use it instead of `transaction.mapping` for any position that is held
 * for a while: the Yjs binding replaces whole blocks for each change, which pushes a position out of its block.
 */
export function changeMapping(transaction: Transaction): Mappable {
  if (!transaction.docChanged || !comesFromSharedBody(transaction)) return transaction.mapping;
  let mapping = mappings.get(transaction);
  if (!mapping) {
    mapping = new StepMap(differences(transaction.before.content, transaction.doc.content, 0));
    mappings.set(transaction, mapping);
  }
  return mapping;
}

/** Where two lists of nodes differ, as a step map takes it: old start, old size and new size of each place. */
function differences(before: Fragment, after: Fragment, start: number): number[] {
  // The binding keeps the objects of unchanged blocks, so those pin down the stretches between them.
  const indexAfter = new Map(after.content.map((node, index) => [node, index]));
  const ranges: number[] = [];
  let stretch: Node[] = [];
  let stretchStart = start;
  let next = 0;
  before.forEach((node, offset) => {
    const index = indexAfter.get(node) ?? -1;
    if (index < next) {
      stretch.push(node);
      return;
    }
    ranges.push(...stretchDifferences(stretch, after.content.slice(next, index), stretchStart));
    stretch = [];
    stretchStart = start + offset + node.nodeSize;
    next = index + 1;
  });
  return [...ranges, ...stretchDifferences(stretch, after.content.slice(next), stretchStart)];
}

function stretchDifferences(before: Node[], after: Node[], start: number): number[] {
  const arePairs =
    before.length === after.length &&
    before.every((node, at) => !node.isLeaf && node.type === after[at]?.type);
  if (!arePairs) return difference(Fragment.from(before), Fragment.from(after), start);

  let inside = start + 1;
  return before.flatMap((node, at) => {
    const ranges = (node.isTextblock ? difference : differences)(node.content, after[at]!.content, inside);
    inside += node.nodeSize;
    return ranges;
  });
}

/** The one range between what two fragments share at their start and at their end. */
function difference(before: Fragment, after: Fragment, start: number): number[] {
  const from = before.findDiffStart(after);
  const end = before.findDiffEnd(after);
  if (from === null || !end) return [];
  // With repeated content ("aa" to "aaa") the shared start and the shared end overlap.
  const overlap = Math.max(0, from - Math.min(end.a, end.b));
  return [start + from, end.a + overlap - from, end.b + overlap - from];
}
