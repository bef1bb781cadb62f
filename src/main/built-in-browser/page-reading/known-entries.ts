import { nullIfRefused } from '../chrome/cdp-connection';
import type { PageDriver } from '../tab-page/page-driver';
import { SECRET_VALUE } from './mask-secrets';
import { INTERACTIVE_ROLES, type PageNode } from './page-node';

/** A row, a card or the like, and the texts by which it is known among its neighbours. */
export interface KnownEntry {
  readonly backendNodeId: number;
  /** The element that holds the entry and its neighbours. */
  readonly listNodeId: number;
  /** What no neighbour showed: words without their short numbers, or if there were none, any other texts. */
  readonly texts: readonly string[];
  /** For an entry without such words, in how many entries of the list each text stood. */
  readonly listTexts: ReadonlyMap<string, number> | null;
}

const TEXT_ROLES = ['StaticText', 'image'];
/** An entry is small, but a page can have any size and depth. */
const MOST_NODES = 1_000;
const MOST_LEVELS = 30;

/** A long number may be that of an order. A short one often changes, or only counts the entries. */
const withoutShortNumbers = (text: string) => text.replace(/(?<!\d)\d{1,3}(?!\d)/g, '');

const isControl = ({ role }: PageNode) => INTERACTIVE_ROLES.has(role);
const isRow = ({ role }: PageNode) => role === 'row' || role === 'listitem';

/**
 * Returns the entries that hold a control: each row, and each part of the page beside which there is another control
 * of the same kind, such as the "Delete" of the next card.
 */
export function entriesAround(control: PageNode): KnownEntry[] {
  const found: KnownEntry[] = [];
  let root = control;
  while (root.parent) root = root.parent;
  const alike = countControls(root).get(kindOf(control))!;
  let entry = control;
  for (let level = 0; entry.parent && level < MOST_LEVELS; level++) {
    const known = (isRow(entry) || alike.get(entry.parent) !== alike.get(entry)) && readEntry(entry);
    if (known) found.push(known);
    entry = entry.parent;
  }
  return found;
}

/**
 * Whether the elements of an entry now show another one. Many pages reuse them when an entry is added or removed, and
 * the button that deleted one order then deletes another.
 */
export async function showsOther(driver: PageDriver, entry: KnownEntry): Promise<boolean> {
  const { backendNodeId, listNodeId, texts, listTexts } = entry;
  const textsNow = async (nodeId: number) => {
    const shown = await textsBelow(driver, nodeId);
    return new Set(listTexts ? shown : shown.map(withoutShortNumbers));
  };
  const here = await textsNow(backendNodeId);
  const gone = texts.filter((text) => !here.has(text));
  if (gone.length === 0) return false;
  const around = await textsNow(listNodeId);
  const moved = gone.filter((text) => around.has(text)).length;
  const kept = texts.length - gone.length;
  // The next entry can share one of the words, such as the state of an order.
  if (!listTexts) return kept === 0 || moved >= kept;
  // Numbers may change at any time. They only tell another entry if they have come from a neighbour or gone there.
  const came = [...here].filter((text) => listTexts.get(text) === 1 && !texts.includes(text)).length;
  return moved + came >= Math.max(kept, 1);
}

async function textsBelow(driver: PageDriver, backendNodeId: number): Promise<string[]> {
  const found = await Promise.all(
    TEXT_ROLES.map((role) =>
      driver
        .send<{ nodes: { name?: { value?: string } }[] }>('Accessibility.queryAXTree', {
          backendNodeId,
          role,
        })
        .catch(nullIfRefused),
    ),
  );
  return found.flatMap((answer) => answer?.nodes ?? []).map(({ name }) => name?.value?.trim() ?? '');
}

/** Names such as "Delete Ann" and "Like 3" only differ after their first word. */
const kindOf = ({ role, name }: PageNode) => `${role} ${name.replace(/[\s\d].*/s, '')}`;

/** For each kind of control, how many of them are in each node. */
const countControls = oncePerNode((root) => {
  const kinds = new Map<string, Map<PageNode, number>>();
  const nodes = [root];
  // The list grows while it is walked.
  for (const node of nodes) {
    for (const child of node.children) nodes.push(child);
    if (!isControl(node)) continue;
    const counts = kinds.get(kindOf(node)) ?? new Map<PageNode, number>();
    kinds.set(kindOf(node), counts);
    let above: PageNode | undefined = node;
    for (let level = 0; above && level <= MOST_LEVELS; level++) {
      counts.set(above, (counts.get(above) ?? 0) + 1);
      above = above.parent;
    }
  }
  return kinds;
});

const readEntry = oncePerNode((entry): KnownEntry | null => {
  const { backendNodeId, parent: list } = entry;
  const shown = textsOf(entry);
  if (!shown || backendNodeId === undefined || list?.backendNodeId === undefined) return null;
  const counts = countTexts(list);
  const own = (texts: Set<string>) => [...texts].filter((text) => counts.get(text) === 1);
  const words = own(shown.words);
  const texts = words.length > 0 ? words : own(shown.texts);
  if (texts.length === 0) return null;
  return {
    backendNodeId,
    listNodeId: list.backendNodeId,
    texts,
    listTexts: words.length > 0 ? null : counts,
  };
});

/** In how many entries of a list each text stands. */
const countTexts = oncePerNode((list) => {
  const counts = new Map<string, number>();
  for (const entry of list.children) {
    const { texts = [], words = [] } = textsOf(entry) ?? {};
    for (const text of new Set([...texts, ...words])) counts.set(text, (counts.get(text) ?? 0) + 1);
  }
  return counts;
});

/** The texts in a node, or null if it is too large for an entry. */
const textsOf = oncePerNode((entry) => {
  const texts = new Set<string>();
  const words = new Set<string>();
  const nodes = [{ node: entry, isInControl: isControl(entry) }];
  for (const { node, isInControl } of nodes) {
    for (const child of node.children)
      nodes.push({ node: child, isInControl: isInControl || (isControl(child) && child.role !== 'link') });
    if (nodes.length > MOST_NODES) return null;
    // Chrome does not search the frames inside an entry for their texts.
    if (!TEXT_ROLES.includes(node.role) || node.frameId !== entry.frameId || node.name === '') continue;
    texts.add(node.name);
    const word = withoutShortNumbers(node.name);
    // The text of a button or a field may change when it is used.
    if (/[\p{L}\d]/u.test(word) && !word.includes(SECRET_VALUE) && !isInControl) words.add(word);
  }
  return { texts, words };
});

function oncePerNode<Result>(read: (node: PageNode) => Result): (node: PageNode) => Result {
  const results = new WeakMap<PageNode, { result: Result }>();
  return (node) => {
    const known = results.get(node) ?? { result: read(node) };
    results.set(node, known);
    return known.result;
  };
}
