import type { Desk } from '../../shared/stand-in/desk';

const ALL = 'velmora-found';
const ACTIVE = 'velmora-found-active';
const MARKS = `::highlight(${ALL}) { background: #ffe066; color: #000 }
::highlight(${ACTIVE}) { background: #ff9632; color: #000 }`;

/** A long list only draws the rows near the visible part. The text of its other rows is in such elements. */
const UNDRAWN = '[hidden=until-found]';

/** Searches text in the page as its reader sees it: across inline elements, and ignoring case. */
export function createFinder(): Pick<Desk, 'find' | 'stopFind'> {
  let places: Range[] = [];
  let active = -1;
  let searched = '';
  let sheet: CSSStyleSheet | undefined;

  function mark(): void {
    if (!sheet) {
      sheet = new CSSStyleSheet();
      sheet.replaceSync(MARKS);
      document.adoptedStyleSheets.push(sheet);
    }
    const shown = places[active];
    CSS.highlights.set(ALL, new Highlight(...places));
    CSS.highlights.set(ACTIVE, Object.assign(new Highlight(...(shown ? [shown] : [])), { priority: 1 }));
    if (!shown) return;
    const isRevealed = reveal(shown);
    if (isRevealed || !isInSight(shown)) {
      shown.startContainer.parentElement?.scrollIntoView({ block: 'center' });
    }
    if (isRevealed) afterNextFrame(markWhatIsDrawnNow);
  }

  /**
   * Searches again if the list has drawn the row to which the search has scrolled, because that replaces the element
   * with the found text.
   */
  function markWhatIsDrawnNow(): void {
    if (!places.some(isGone)) return;
    places = placesOf(searched);
    mark();
  }

  return {
    find(text, { forward, fresh }) {
      searched = text;
      if (fresh) {
        const from = places[active];
        places = placesOf(text);
        active = places.findIndex((place) =>
          from
            ? place.compareBoundaryPoints(Range.START_TO_START, from) >= 0
            : place.getBoundingClientRect().top >= 0,
        );
        if (active < 0 && places.length > 0) active = 0;
      } else if (places.length > 0) {
        if (places.some(isGone)) places = placesOf(text);
        active = (active + (forward ? 1 : -1) + places.length) % places.length;
      }
      mark();
      return { active: active + 1, matches: places.length };
    },
    stopFind() {
      places = [];
      active = -1;
      CSS.highlights.delete(ALL);
      CSS.highlights.delete(ACTIVE);
    },
  };
}

function placesOf(words: string): Range[] {
  const wanted = words.toLowerCase();
  if (!wanted) return [];
  const places: Range[] = [];
  for (const { text, nodes } of blocksOf(document.body)) {
    const within = text.toLowerCase();
    // The lower-case text may be longer than the original, and the positions would then be wrong.
    if (within.length !== text.length) continue;
    for (let at = within.indexOf(wanted); at !== -1; at = within.indexOf(wanted, at + wanted.length)) {
      places.push(rangeOf(nodes, at, at + wanted.length));
    }
  }
  return places;
}

interface TextBlock {
  text: string;
  nodes: { node: Text; start: number }[];
}

/** Returns the visible text of each block. "<b>Vel</b>mora" is one word, but two paragraphs are not joined. */
function blocksOf(root: HTMLElement): TextBlock[] {
  const blocks: TextBlock[] = [];
  const blockOf = new Map<Element, Element>();
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  let last: Element | undefined;
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    const parent = node.parentElement;
    const seen = parent?.closest(UNDRAWN)?.parentElement ?? parent;
    if (!parent || !seen?.checkVisibility({ visibilityProperty: true })) continue;
    const block = blockAround(parent, blockOf);
    if (block !== last) blocks.push({ text: '', nodes: [] });
    last = block;
    const current = blocks.at(-1)!;
    current.nodes.push({ node, start: current.text.length });
    // A line break in the source is shown as a space.
    current.text += node.data.replace(/\s/g, ' ');
  }
  return blocks;
}

function blockAround(element: Element, known: Map<Element, Element>): Element {
  const found = known.get(element);
  if (found) return found;
  const isInline = getComputedStyle(element).display === 'inline' && element.parentElement;
  const block = isInline ? blockAround(element.parentElement!, known) : element;
  known.set(element, block);
  return block;
}

function rangeOf(nodes: TextBlock['nodes'], start: number, end: number): Range {
  const range = document.createRange();
  const first = nodes.findLast((entry) => entry.start <= start)!;
  const last = nodes.findLast((entry) => entry.start < end)!;
  range.setStart(first.node, start - first.start);
  range.setEnd(last.node, end - last.start);
  return range;
}

/**
 * If the text is in a row that the list has not drawn yet, tells the list to draw it, as a browser's own search does.
 * Returns whether that was needed.
 */
function reveal({ startContainer }: Range): boolean {
  const box = startContainer.parentElement?.closest(UNDRAWN);
  if (!box) return false;
  box.dispatchEvent(new Event('beforematch', { bubbles: true }));
  box.removeAttribute('hidden');
  return true;
}

/** The browser collapses a range when its text is removed from the page. */
const isGone = (place: Range) => place.collapsed;

const afterNextFrame = (then: () => void) => requestAnimationFrame(() => requestAnimationFrame(then));

function isInSight(place: Range): boolean {
  const { top, bottom } = place.getBoundingClientRect();
  return top >= 0 && bottom <= innerHeight;
}
