import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import { scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import {
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type ComponentProps,
  type FocusEvent,
  type ReactNode,
} from 'react';
import { flushSync } from 'react-dom';
import { FarRows, lineHeightOf, type LineHeights } from './far-rows';
import { isFocusOnItsWay, isLineInUse } from './line-in-use';
import { nearRowsOf, NO_NEAR_ROWS, rowPiecesOf, sameNearRows, type NearRows } from './near-rows';

/** Rows must be rendered as lines before they are this near to the window. */
const NEAR_PX = 400;
/**
 * Up to this distance from the window, rows are lines. It is more than `NEAR_PX`, so that not every scroll has to
 * render some.
 */
const DRAWN_PX = 600;

interface LinesNearViewProps extends Omit<ComponentProps<'tbody'>, 'children'> {
  rows: readonly CustomDataRow[];
  /** Must return a line with a key, and the row's id in `data-row-id`. */
  children: (row: CustomDataRow) => ReactNode;
  /** Returns the text by which the Find Bar finds a row that is far from the view. */
  wordsOf: (row: CustomDataRow) => string;
  columnCount: number;
  before?: ReactNode;
  after?: ReactNode;
}

/**
 * The rows of a table, of which only those near the window and those in use are rendered as lines:
 *
 *     [ far rows ][ a line in use ][ far rows ][ lines [ the window ] lines ][ far rows ]
 *
 * The lines are chosen again whenever distant rows come near the view, for example because of a scroll, a folded group
 * or a taller window.
 */
export function LinesNearView({
  rows,
  children: drawLine,
  wordsOf,
  columnCount,
  before,
  after,
  ...rest
}: LinesNearViewProps) {
  const body = useRef<HTMLTableSectionElement>(null);
  const [heights] = useState(() => new Map<string, number>());
  const [near, setNear] = useState(NO_NEAR_ROWS);
  const jumpTarget = useRef<JumpTarget | null>(null);

  const drawNear = useEffectEvent(() => {
    if (!body.current || body.current.getBoundingClientRect().height === 0) return;
    keepHeights(body.current, heights);
    const { next, jumpedTo } = rowsNearWindow(body.current, rows, heights, near);
    if (sameNearRows(near, next)) return;
    jumpTarget.current = jumpedTo;
    setNear(next);
  });
  // Renders the first lines, and those of a new list, before the browser paints.
  useLayoutEffect(() => drawNear(), [rows]);
  useLayoutEffect(() => {
    if (jumpTarget.current) holdInPlace(body.current!, jumpTarget.current);
    jumpTarget.current = null;
  }, [near]);

  useLayoutEffect(() => {
    // A new observer reports at once, so that a scroll faster than the last render is not missed. The lines are
    // rendered synchronously, because if the person scrolled between the measurement and the render, `holdInPlace`
    // would scroll them back.
    const observer = new IntersectionObserver(
      (entries) => entries.some(({ isIntersecting }) => isIntersecting) && flushSync(drawNear),
      { scrollMargin: `${NEAR_PX}px 0px` },
    );
    for (const far of body.current!.querySelectorAll(':scope > [data-far]')) observer.observe(far);
    return () => observer.disconnect();
  }, [rows, near]);

  function keepLineInUse({ target }: FocusEvent): void {
    const id = target.closest<HTMLElement>('[data-row-id]')?.dataset.rowId;
    if (id && !near.used.has(id)) setNear({ ...near, used: new Set([...near.used, id]) });
  }

  return (
    <tbody {...rest} ref={body} onFocus={keepLineInUse}>
      {before}
      {rowPiecesOf(rows, near).map((piece) =>
        'line' in piece ? (
          drawLine(piece.line)
        ) : (
          <FarRows
            key={`far ${piece.at}`}
            rows={piece.far}
            heights={heights}
            columnCount={columnCount}
            wordsOf={wordsOf}
          />
        ),
      )}
      {after}
    </tbody>
  );
}

const isLine = ({ dataset }: HTMLElement) => dataset.rowId !== undefined;
const piecesIn = (body: HTMLElement) => body.querySelectorAll<HTMLElement>(':scope > [data-rows]');
const linesIn = (body: HTMLElement) => body.querySelectorAll<HTMLElement>(':scope > [data-row-id]');

function keepHeights(body: HTMLElement, heights: Map<string, number>): void {
  for (const line of linesIn(body)) heights.set(line.dataset.rowId!, line.getBoundingClientRect().height);
}

/**
 * A row that came to the middle of the window by a jump, with the scroll bar or the Find Bar. The lines above it may be
 * taller or lower than the space that was reserved for them, and would push it away again. Once there are lines in
 * view, the browser itself keeps them in place.
 */
interface JumpTarget {
  rowId: string;
  top: number;
}

/**
 * Returns the position at which a jump ends: the middle of the window, where the Find Bar shows its results, or the
 * bottom if the element is scrolled to its end. At the top nothing needs to be kept, because the first line stays below
 * the titles.
 */
function jumpEndYOf(body: HTMLElement): number {
  const box = scrollableAncestor(body);
  if (box?.scrollTop === 0) return -Infinity;
  const isAtEnd = box !== null && box.scrollTop + box.clientHeight >= box.scrollHeight - 1;
  return isAtEnd ? box.getBoundingClientRect().bottom : window.innerHeight / 2;
}

function holdInPlace(body: HTMLElement, { rowId, top }: JumpTarget): void {
  const line = [...linesIn(body)].find(({ dataset }) => dataset.rowId === rowId);
  if (line) scrollableAncestor(line)?.scrollBy(0, line.getBoundingClientRect().top - top);
}

function rowsNearWindow(
  body: HTMLElement,
  rows: readonly CustomDataRow[],
  heights: LineHeights,
  { used }: NearRows,
): { next: NearRows; jumpedTo: JumpTarget | null } {
  const [zoneTop, zoneBottom] = [-DRAWN_PX, window.innerHeight + DRAWN_PX];
  const jumpEndY = jumpEndYOf(body);
  let [start, end, place] = [rows.length, 0, 0];
  let jumpedTo: JumpTarget | null = null;

  for (const piece of piecesIn(body)) {
    const { top, bottom } = piece.getBoundingClientRect();
    const after = place + Number(piece.dataset.rows);
    if (bottom > zoneTop && top < zoneBottom) {
      let rowTop = top;
      for (let at = place; at < after && rowTop < zoneBottom; at++) {
        const row = rows[at]!;
        const rowBottom = rowTop + lineHeightOf(heights, row);
        if (rowBottom > zoneTop) [start, end] = [Math.min(start, at), at + 1];
        if (rowTop <= jumpEndY) jumpedTo = isLine(piece) ? null : { rowId: row.id, top: rowTop };
        rowTop = rowBottom;
      }
    }
    place = after;
  }
  const keepsAll = isFocusOnItsWay();
  const stillUsed = [...linesIn(body)].filter(
    (line) => used.has(line.dataset.rowId!) && (keepsAll || isLineInUse(line)),
  );
  const next = nearRowsOf(
    rows,
    Math.min(start, end),
    end,
    new Set(stillUsed.map(({ dataset }) => dataset.rowId!)),
  );
  return { next, jumpedTo };
}
