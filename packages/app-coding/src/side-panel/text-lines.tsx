import { linesOf } from '@velmora/core/coding/lines-of';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { type ComponentType, memo, useEffect, useMemo, useState } from 'react';

// A text may have a million lines, or one line of a million characters, and must not block the page. So it is divided
// into blocks, which the browser only lays out when they come into view. A block is rendered as rows once the person
// has scrolled near it. Until then it is plain text, so that searching and copying still cover the whole text.

/** Every row must have this height (`h-5`), because the positions of the blocks are calculated and not measured. */
const LINE_REM = 1.25;
const LEAST_BLOCK_LINES = 80;
const MOST_BLOCKS = 1000;
const MOST_BLOCKS_A_FRAME = 100;
const PIECE_CHARACTERS = 500;
const PIECES = new RegExp(`.{1,${PIECE_CHARACTERS}}`, 'gsu');

export interface LineProps {
  line: string;
  /** The first line has the number 1. */
  number: number;
}

export interface TextLinesProps {
  text: string;
  label: string;
  Line: ComponentType<LineProps>;
}

export function TextLines({ text, label, Line }: TextLinesProps) {
  const lines = useMemo(() => linesOf(text), [text]);
  const blockLines = Math.max(LEAST_BLOCK_LINES, Math.ceil(lines.length / MOST_BLOCKS));
  const [topBlock, setTopBlock] = useState(0);
  const drawnBlocks = useGrowingCount(Math.ceil(lines.length / blockLines));

  return (
    <div
      role="group"
      aria-label={label}
      // The keyboard must be able to scroll it.
      tabIndex={0}
      className="min-h-0 overflow-auto rounded-md border border-line bg-surface-3 font-mono text-xs/5 whitespace-pre [tab-size:4]"
      onScroll={({ currentTarget: { scrollTop, scrollHeight } }) =>
        setTopBlock(Math.floor(((scrollTop / scrollHeight) * lines.length) / blockLines))
      }
    >
      <div className="my-1 w-max min-w-full" style={{ height: `${lines.length * LINE_REM}rem` }}>
        {Array.from({ length: drawnBlocks }, (_, block) => (
          <Block
            key={block}
            lines={lines}
            start={block * blockLines}
            end={Math.min((block + 1) * blockLines, lines.length)}
            isNear={Math.abs(block - topBlock) <= 1}
            Line={Line}
          />
        ))}
      </div>
    </div>
  );
}

/**
 * Returns a number that grows up to `total`, frame by frame. It starts slowly, because the first blocks are rendered as
 * rows.
 */
function useGrowingCount(total: number): number {
  const [count, setCount] = useState(1);
  useEffect(() => {
    if (count >= total) return undefined;
    const frame = requestAnimationFrame(() => setCount(count + Math.min(count, MOST_BLOCKS_A_FRAME)));
    return () => cancelAnimationFrame(frame);
  }, [count, total]);
  return Math.min(count, total);
}

/**
 * An empty line contains one space, so that it is copied too. Hidden characters are marked, because the person decides
 * by a file or its diff what is committed or may run.
 */
export function LineText({ line }: { line: string }) {
  const shown = toVisibleText(line);
  if (shown.length <= PIECE_CHARACTERS) return shown || ' ';
  return shown.match(PIECES)!.map((piece, index) => (
    <span
      key={index}
      className="inline-block h-5 align-top [content-visibility:auto]"
      style={{ containIntrinsicWidth: `auto ${piece.length}ch` }}
    >
      {piece}
    </span>
  ));
}

interface BlockProps {
  lines: readonly string[];
  start: number;
  end: number;
  isNear: boolean;
  Line: ComponentType<LineProps>;
}

const Block = memo(function Block({ lines, start, end, isNear, Line }: BlockProps) {
  // Rows never become plain text again, because that would remove a selection that starts in them.
  const [hasRows, setHasRows] = useState(isNear);
  if (isNear && !hasRows) setHasRows(true);

  const ownLines = lines.slice(start, end);
  return (
    <div
      className="[contain-intrinsic-width:auto_0px] [content-visibility:auto]"
      style={{ height: `${ownLines.length * LINE_REM}rem` }}
    >
      {hasRows
        ? ownLines.map((line, index) => <Line key={index} line={line} number={start + index + 1} />)
        : `${ownLines.join('\n')}\n`}
    </div>
  );
});
