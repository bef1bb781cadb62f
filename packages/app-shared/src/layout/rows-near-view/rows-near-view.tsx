import { scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import {
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type FocusEvent,
  type HTMLAttributes,
  type ReactNode,
  type Ref,
} from 'react';
import { flushSync } from 'react-dom';
import { followView } from './follow-view';
import { FarRows, type WordsOf } from './far-rows';
import {
  nearRowsOf,
  NO_NEAR_ROWS,
  rowPiecesOf,
  sameNearRows,
  type NearRows,
  type RowWithId,
} from './near-rows';
import { endsSelection, isFocusOnItsWay, isInUse } from './row-in-use';

/** Rows are rendered up to this much farther from the window than necessary, so that not every scroll renders some. */
const SPARE_PX = 200;

interface Zone {
  top: number;
  bottom: number;
}

interface RowsNearViewProps<Row> extends Omit<HTMLAttributes<HTMLElement>, 'children'> {
  as: 'tbody' | 'ul' | 'div';
  rows: readonly Row[];
  /** Must return an element with a key, and the row's id in `data-row-id`. */
  children: (row: Row, index: number) => ReactNode;
  /** Returns the text by which the Find Bar finds a row that is far from the view. It must always be the same function. */
  wordsOf: WordsOf<Row>;
  /** The assumed height in pixels of a row that was not rendered yet. */
  usualHeight: number;
  /** Rows must be rendered before they are this near to the window. */
  nearPx?: number;
  /** The ids of rows that are always rendered. */
  kept?: readonly (string | undefined)[];
  /** Needed in a table. */
  columnCount?: number;
  before?: ReactNode;
  after?: ReactNode;
}

/**
 * A long list, of which only the rows near the window and those in use are rendered:
 *
 *     [ far rows ][ a row in use ][ far rows ][ rows [ the window ] rows ][ far rows ]
 *
 * The rows are chosen again whenever distant ones come near the view, for example because of a scroll, a folded group or
 * a taller window. So the list need not know which element scrolls it.
 */
export function RowsNearView<Row extends RowWithId>({
  as,
  rows,
  children: drawRow,
  wordsOf,
  usualHeight,
  nearPx = 400,
  kept,
  columnCount,
  before,
  after,
  ...rest
}: RowsNearViewProps<Row>) {
  const list = useRef<HTMLElement>(null);
  const [heights] = useState(() => new Map<string, number>());
  const [near, setNear] = useState(NO_NEAR_ROWS);
  const jumpTarget = useRef<JumpTarget | null>(null);
  /** The part of the list in which all rows are rendered, in pixels from its top. */
  const zone = useRef<Zone>({ top: 0, bottom: 0 });
  const heightOf = ({ id }: RowWithId) => heights.get(id) ?? usualHeight;

  const drawNear = useEffectEvent(() => {
    const box = list.current?.getBoundingClientRect();
    if (!box?.height) return;
    const drawn = { top: -nearPx - SPARE_PX, bottom: window.innerHeight + nearPx + SPARE_PX };
    zone.current = { top: drawn.top - box.top, bottom: drawn.bottom - box.top };
    for (const row of rowsIn(list.current!))
      heights.set(row.dataset.rowId!, row.getBoundingClientRect().height);
    const { next, jumpedTo } = rowsNearWindow(list.current!, rows, heightOf, drawn, near);
    if (sameNearRows(near, next)) return;
    jumpTarget.current = jumpedTo;
    setNear(next);
  });
  // Renders the first rows, and those of a new list, before the browser paints.
  useLayoutEffect(() => drawNear(), [rows]);
  useLayoutEffect(() => {
    if (jumpTarget.current) holdInPlace(list.current!, jumpTarget.current);
    jumpTarget.current = null;
  }, [near]);

  // Rows are rendered synchronously, because if the person scrolled between the measurement and the render,
  // `holdInPlace` would scroll them back.
  const follow = useEffectEvent(() => {
    const { top } = list.current!.getBoundingClientRect();
    const isDrawn =
      zone.current.top <= -nearPx - top && zone.current.bottom >= window.innerHeight + nearPx - top;
    if (!isDrawn) drawNear();
  });
  useLayoutEffect(() => followView(() => follow()), []);
  useLayoutEffect(() => {
    const observer = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && flushSync(drawNear),
      { scrollMargin: `${nearPx}px 0px` },
    );
    for (const far of list.current!.querySelectorAll(':scope > [data-far]')) observer.observe(far);
    return () => observer.disconnect();
  }, [rows, near, nearPx]);

  function keepRowInUse({ target }: FocusEvent): void {
    const id = target.closest<HTMLElement>('[data-row-id]')?.dataset.rowId;
    if (id && !near.used.has(id)) setNear({ ...near, used: new Set([...near.used, id]) });
  }

  const List = as as 'div';
  return (
    <List {...rest} ref={list as Ref<HTMLDivElement>} onFocus={keepRowInUse}>
      {before}
      {rowPiecesOf(rows, near, kept).map((piece) =>
        'row' in piece ? (
          drawRow(piece.row, piece.at)
        ) : (
          <FarRows
            key={`far ${piece.at}`}
            rows={piece.far}
            heightOf={heightOf}
            wordsOf={wordsOf}
            columnCount={columnCount}
            isListItem={as === 'ul'}
          />
        ),
      )}
      {after}
    </List>
  );
}

const piecesIn = (list: HTMLElement) =>
  list.querySelectorAll<HTMLElement>(':scope > :is([data-row-id], [data-far])');
const rowsIn = (list: HTMLElement) => list.querySelectorAll<HTMLElement>(':scope > [data-row-id]');

/**
 * A row that came to the middle of the window by a jump, with the scroll bar or the Find Bar. The rows above it may be
 * taller or lower than the space that was reserved for them, and would push it away again. Once there are rows in view,
 * the browser itself keeps them in place.
 */
interface JumpTarget {
  rowId: string;
  top: number;
}

/**
 * Returns the position at which a jump ends: the middle of the window, where the Find Bar shows its results, or the
 * bottom if the element is scrolled to its end. At the top nothing needs to be kept, because the first row stays where
 * it is.
 */
function jumpEndYOf(list: HTMLElement): number {
  const box = scrollableAncestor(list);
  if (box?.scrollTop === 0) return -Infinity;
  const isAtEnd = box !== null && box.scrollTop + box.clientHeight >= box.scrollHeight - 1;
  return isAtEnd ? box.getBoundingClientRect().bottom : window.innerHeight / 2;
}

function holdInPlace(list: HTMLElement, { rowId, top }: JumpTarget): void {
  const row = [...rowsIn(list)].find(({ dataset }) => dataset.rowId === rowId);
  if (row) scrollableAncestor(row)?.scrollBy(0, row.getBoundingClientRect().top - top);
}

function rowsNearWindow(
  list: HTMLElement,
  rows: readonly RowWithId[],
  heightOf: (row: RowWithId) => number,
  zone: Zone,
  { used }: NearRows,
): { next: NearRows; jumpedTo: JumpTarget | null } {
  const jumpEndY = jumpEndYOf(list);
  let [start, end, place] = [rows.length, 0, 0];
  let jumpedTo: JumpTarget | null = null;

  for (const piece of piecesIn(list)) {
    const { top, bottom } = piece.getBoundingClientRect();
    const isFar = piece.dataset.far !== undefined;
    const after = place + (isFar ? Number(piece.dataset.far) : 1);
    if (bottom > zone.top && top < zone.bottom) {
      let rowTop = top;
      for (let at = place; at < after && rowTop < zone.bottom; at++) {
        const row = rows[at]!;
        const rowBottom = rowTop + heightOf(row);
        if (rowBottom > zone.top) [start, end] = [Math.min(start, at), at + 1];
        if (rowTop <= jumpEndY) jumpedTo = isFar ? { rowId: row.id, top: rowTop } : null;
        rowTop = rowBottom;
      }
    }
    place = after;
  }
  const keepsAll = isFocusOnItsWay();
  const stillUsed = [...rowsIn(list)].filter(
    (row) => endsSelection(row) || (used.has(row.dataset.rowId!) && (keepsAll || isInUse(row))),
  );
  const next = nearRowsOf(
    rows,
    Math.min(start, end),
    end,
    new Set(stillUsed.map(({ dataset }) => dataset.rowId!)),
  );
  return { next, jumpedTo };
}
