import { INTERACTIVE_ROLES, type PageNode } from './page-node';

/** Where a control stands among the texts of its page. */
export interface ControlPlace {
  readonly texts: readonly string[];
  readonly name: Span;
  /** Its row, card or the like. Null for the only control of its kind. */
  readonly entry: Span | null;
  /** The `backendNodeId` of the entry's element. */
  readonly entryId: number | undefined;
  readonly keepsName: boolean;
}

/** The index of the first text of a part, and of the first one behind it. */
interface Span {
  readonly start: number;
  readonly end: number;
}

/** How many texts before and behind a part are its neighbours. */
const NEIGHBOURS = 60;
/** "Blue shirt M" may share each of its words with another shirt, and "Saved" may become "Saved just now". */
const PHRASES = /[\p{L}\p{M}]+(?:\s+[\p{L}\p{M}]+)*/gu;
const WORDS = /\p{L}+|[^\p{L}\s]+/gu;
const TEXT_ROLES = new Set(['StaticText', 'image']);
/** The name of a button may change when it is used, such as "Follow". These keep theirs. */
const KEEPS_NAME = new Set(['link', 'option', 'treeitem', 'menuitem', 'tab', 'radio', 'checkbox']);

/**
 * Whether a control now belongs to another entry than when it was read. Many pages reuse their elements when an entry is
 * added or removed, and the button that deleted one order then deletes another.
 */
export const isOtherPlace = (then: ControlPlace, now: ControlPlace, entryKeepsWords: boolean): boolean =>
  isOther(partOf(then, then.name), partOf(now, now.name), then.keepsName) ||
  (then.entry !== null &&
    now.entry !== null &&
    isOther(partOf(then, then.entry), partOf(now, now.entry), entryKeepsWords));

interface KnownPart {
  readonly words: ReadonlySet<string>;
  readonly around: ReadonlySet<string>;
}

/** The words of a part and those of its neighbours. */
function partOf({ texts }: ControlPlace, { start, end }: Span): KnownPart {
  const words = (from: number, to: number) =>
    texts
      .slice(Math.max(from, 0), to)
      .flatMap((text) => [...(text.match(PHRASES) ?? []), ...(text.match(WORDS) ?? [])]);
  return {
    words: new Set(words(start, end)),
    around: new Set([...words(start - NEIGHBOURS, start), ...words(end, end + NEIGHBOURS)]),
  };
}

function isOther(then: KnownPart, now: KnownPart, keepsWords: boolean): boolean {
  const own = [...then.words].filter((word) => !then.around.has(word));
  if (own.length === 0) return false;
  const kept = own.filter((word) => now.words.has(word));
  const gone = own.filter((word) => !now.words.has(word));
  if (keepsWords && gone.some(isLasting) && !kept.some(isLasting)) return true;

  const moved = gone.filter((word) => now.around.has(word));
  const came = [...now.words].filter(
    (word) => then.around.has(word) && !then.words.has(word) && !now.around.has(word),
  );
  // A long word counts for more. The number of a row stays where it is, and a state may pass to a neighbour.
  const changed = Math.max(lengthOf(moved), lengthOf(came));
  return changed > 0 && changed >= lengthOf(kept);
}

const lengthOf = (words: readonly string[]) => words.join('').length;
/** A short number often changes while its entry stays the same. */
const isLasting = (word: string) => /\p{L}|\d{4}/u.test(word);

interface PageTexts {
  readonly texts: readonly string[];
  readonly spans: ReadonlyMap<PageNode, Span>;
  /** For each control, what lies between the one before it and the one after it of the same kind. */
  readonly gaps: ReadonlyMap<PageNode, Span>;
}
const pages = new WeakMap<PageNode, PageTexts>();

/** With the `entryId` of an earlier read, it is the same entry, whatever the buttons of the others are now called. */
export function placeOf(control: PageNode, entryId?: number): ControlPlace {
  let root = control;
  while (root.parent) root = root.parent;
  const page = pages.get(root) ?? textsIn(root);
  pages.set(root, page);
  const { texts, spans, gaps } = page;
  const name = spans.get(control)!;
  const gap = gaps.get(control)!;
  const isInGap = ({ start, end }: Span) => start >= gap.start && end <= gap.end;

  let element = control;
  while (
    element.parent &&
    (entryId === undefined ? isInGap(spans.get(element.parent)!) : element.backendNodeId !== entryId)
  )
    element = element.parent;
  let entry = element.parent ? spans.get(element)! : null;
  // In a list that has no element for each entry, the words before the control belong to it.
  if (entry?.start === name.start && entry.end === name.end)
    entry = { start: Math.max(spans.get(element.parent!)!.start, gap.start), end: name.end };
  return { texts, name, entry, entryId: element.backendNodeId, keepsName: KEEPS_NAME.has(control.role) };
}

function textsIn(root: PageNode): PageTexts {
  const texts: string[] = [];
  const nodes: PageNode[] = [];
  const spans = new Map<PageNode, { start: number; end: number }>();
  const gaps = new Map<PageNode, { start: number; end: number }>();
  /** The role and the name of each control, without numbers, and how often each occurs. */
  const labels = new Map<PageNode, string>();
  const times = new Map<string, number>();
  /** Tells the icons for "Edit" and "Delete" in each row apart. */
  let unnamed = 0;
  const stack = [root];
  for (let node = stack.pop(); node; node = stack.pop()) {
    for (let at = node.children.length - 1; at >= 0; at--)
      if (node.children[at]!.frameId === root.frameId) stack.push(node.children[at]!);
    const { role, name } = node;
    const isControl = INTERACTIVE_ROLES.has(role);
    const start = texts.length;
    // Even a control without a name takes up a place.
    if (isControl || TEXT_ROLES.has(role)) {
      texts.push(name);
      // The number between "−" and "+" does not begin a new row.
      if (isLasting(name)) unnamed = 0;
    }
    nodes.push(node);
    spans.set(node, { start, end: texts.length });
    if (!isControl) continue;
    const label = `${role} ${name.replace(/\d+/g, '') || '?'.repeat(++unnamed)}`;
    labels.set(node, label);
    times.set(label, (times.get(label) ?? 0) + 1);
  }
  for (let at = nodes.length - 1; at > 0; at--) {
    const above = spans.get(nodes[at]!.parent!)!;
    above.end = Math.max(above.end, spans.get(nodes[at]!)!.end);
  }
  const lastOfKind = new Map<string, PageNode>();
  for (const [control, label] of labels) {
    // Names such as "Delete Ann" only differ after their first word.
    const kind = times.get(label)! > 1 ? label : label.split(/\s/, 2).join(' ');
    const last = lastOfKind.get(kind);
    if (last) gaps.get(last)!.end = spans.get(control)!.start;
    gaps.set(control, { start: last ? spans.get(last)!.start + 1 : 0, end: Infinity });
    lastOfKind.set(kind, control);
  }
  return { texts, spans, gaps };
}
