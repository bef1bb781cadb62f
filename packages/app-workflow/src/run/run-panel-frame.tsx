import { useDragValue } from '@velmora/app-shared/layout/use-drag-value';
import { useLayer } from '@velmora/hooks/shared/use-layer';
import { useMediaQuery } from '@velmora/hooks/shared/use-media-query';
import { usePersistedNumber } from '@velmora/hooks/shared/use-persisted-number';
import { readRootFontSize } from '@velmora/ui/read-root-font-size';
import { Tooltip } from '@velmora/ui/tooltip/tooltip';
import { useId, useRef, type CSSProperties, type MouseEvent, type ReactNode } from 'react';
import { DragCover } from '../dragged-widths/drag-cover';

const FIRST_HEIGHT = 280;
/** The minimum height of the panel, and of the canvas above it. */
const LEAST_REM = 8;

/**
 * The frame of the run panel. It is below the canvas, and its top edge can be dragged. On a phone it covers the canvas.
 * Its content is passed as elements, so that a drag does not render it again.
 */
export function RunPanelFrame({ children }: { children: ReactNode }) {
  const titleId = useId();
  const box = useRef<HTMLElement>(null);
  useLayer(box, useMediaQuery('(width < 48rem)'), true);
  const [kept, save] = usePersistedNumber('workflow:runPanelHeight', FIRST_HEIGHT);
  const { dragging, start } = useDragValue<number>({
    // In a small window, the panel may be lower than its saved height.
    from: () => box.current?.offsetHeight ?? kept,
    move(from, { y }) {
      const least = LEAST_REM * readRootFontSize();
      const most = (box.current?.parentElement?.clientHeight ?? Infinity) - least;
      return y === 0 ? null : Math.round(Math.max(Math.min(from - y, most), least));
    },
    commit: save,
  });
  const pressEdge = (event: MouseEvent) => {
    if (event.button !== 0) return;
    if (event.detail >= 2) save(FIRST_HEIGHT);
    else start(event.nativeEvent);
  };

  return (
    <section
      ref={box}
      aria-labelledby={titleId}
      style={{ '--run-panel-height': `${dragging ?? kept}px` } as CSSProperties}
      className="flex flex-col border-line bg-surface-3 max-md:absolute max-md:inset-0 max-md:z-20 md:relative md:h-(--run-panel-height) md:max-h-[calc(100%-8rem)] md:min-h-32 md:shrink-0 md:border-t"
    >
      <h2 id={titleId} className="sr-only">
        執行面板
      </h2>
      <Tooltip content="拖曳調整高度，雙擊還原">
        {/* Tab skips this button, because the height can only be dragged with a pointer. */}
        <button
          type="button"
          tabIndex={-1}
          aria-label="調整面板高度"
          onMouseDown={pressEdge}
          className="absolute inset-x-0 -top-0.5 z-2 h-1 cursor-row-resize transition-colors hover:bg-primary max-md:hidden"
        />
      </Tooltip>
      {children}
      {dragging !== null && <DragCover cursor="row-resize" />}
    </section>
  );
}
