import { cn } from '@velmora/core/look/cn';
import { ownValue } from '@velmora/core/value/own-value';
import { readNote } from '@velmora/core/workflow/canvas/note-text';
import type { CardData } from '@velmora/core/workflow/graph/canvas-cards';
import { noteLocked, noteSize, resizedNote, type NoteSize } from '@velmora/core/workflow/graph/sticky-notes';
import { useDragValue } from '@velmora/app-shared/layout/use-drag-value';
import { Icon } from '@velmora/ui/button/icon';
import { useReactFlow, type Node, type NodeProps } from '@xyflow/react';
import { memo, useMemo, useState } from 'react';
import { useCanvasContext } from '../canvas-context';
import { PICKED_CLASS } from './picked-look';

export type StickyNoteCardProps = Pick<NodeProps<Node<CardData, 'sticky'>>, 'data' | 'selected'>;

/** The colours by the name that is saved in the note. A note without a known colour is yellow. */
const PAPER: Readonly<Record<string, string>> = {
  yellow: '[--paper:var(--color-amber-500)]',
  blue: '[--paper:var(--color-sky-500)]',
  green: '[--paper:var(--color-emerald-500)]',
  red: '[--paper:var(--color-red-500)]',
  purple: '[--paper:var(--color-violet-500)]',
  gray: '[--paper:var(--color-gray-500)]',
};

/** A note from a file may contain megabytes of text. All of it is kept, but only this much is shown. */
const LONGEST_TEXT = 20_000;

/** The index is the level of the heading. 0 is a normal line. */
const HEADING_SIZE = ['text-sm', 'text-lg font-semibold', 'text-base font-semibold', 'text-sm font-semibold'];

/** A note on the canvas. Its text comes from people and files, so it is only rendered as text. */
export const StickyNoteCard = memo(function StickyNoteCard({
  data: { node },
  selected,
}: StickyNoteCardProps) {
  const { editable, onResizeNote } = useCanvasContext();
  const { getZoom } = useReactFlow();
  const saved = noteSize(node.parameters);
  const { dragging, start } = useDragValue<NoteSize & { zoom: number }>({
    from: () => ({ ...saved, zoom: getZoom() }),
    // The movement of the pointer is in screen pixels, and the size of the note in canvas units.
    move: (from, { x, y }) => ({
      ...resizedNote(from, { x: x / from.zoom, y: y / from.zoom }),
      zoom: from.zoom,
    }),
    commit: ({ width, height }) => onResizeNote(node.name, { width, height }),
  });
  const { width, height } = dragging ?? saved;

  const { content, color } = node.parameters ?? {};
  const lines = useMemo(
    () => readNote(typeof content === 'string' ? content.slice(0, LONGEST_TEXT) : ''),
    [content],
  );
  const [scrolls, setScrolls] = useState(false);
  const isLocked = noteLocked(node);
  return (
    <div
      data-test="sticky-note"
      style={{ width, height }}
      className={cn(
        'relative rounded-lg border p-3',
        'border-[color-mix(in_oklab,var(--paper)_55%,var(--color-surface-3))] bg-[color-mix(in_oklab,var(--paper)_var(--wash),var(--color-surface-3))]',
        (typeof color === 'string' && ownValue(PAPER, color)) || PAPER.yellow,
        selected && PICKED_CLASS,
      )}
    >
      <div
        // The wheel zooms the canvas, but scrolls a note that is too small for its text.
        className={cn('size-full overflow-y-auto wrap-anywhere whitespace-pre-wrap', scrolls && 'nowheel')}
        onPointerEnter={({ currentTarget: { scrollHeight, clientHeight } }) =>
          setScrolls(scrollHeight > clientHeight)
        }
      >
        {lines.map(({ level, spans }, at) => (
          <p key={at} className={HEADING_SIZE[level]}>
            {spans.length === 0 && <br />}
            {spans.map(({ text, bold }, place) =>
              bold ? (
                <strong key={place} className="font-semibold">
                  {text}
                </strong>
              ) : (
                text
              ),
            )}
          </p>
        ))}
      </div>
      {isLocked && (
        <Icon
          name="lock"
          role="img"
          aria-label="已鎖定"
          className="absolute top-2 right-2 text-sm text-muted"
        />
      )}
      {editable && !isLocked && (
        <button
          type="button"
          aria-label="調整便利貼大小"
          className="nodrag nopan wf-note-corner absolute right-0 bottom-0 size-4 cursor-nwse-resize"
          onPointerDown={(event) => {
            event.stopPropagation();
            start(event);
          }}
          onClick={(event) => event.stopPropagation()}
        />
      )}
    </div>
  );
});
