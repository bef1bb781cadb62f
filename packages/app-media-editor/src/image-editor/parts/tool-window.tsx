import { cn } from '@velmora/core/look/cn';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { IconButton } from '@velmora/ui/button/icon-button';
import {
  type CSSProperties,
  type ReactNode,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { EditorIcon } from './editor-icon';

export interface ToolWindowProps {
  id?: string;
  title: string;
  /** The window is to the right of this element, or above it on a phone. */
  toolPanelElement: HTMLElement | null;
  /** The button that opens and closes the window. */
  triggerElement: HTMLElement | null;
  /** If false, a click outside does not close the window. */
  closesOnOutside?: boolean;
  /** True while the window fades out. It can no longer be used then. */
  isLeaving?: boolean;
  testId: string;
  onClose(): void;
  children: ReactNode;
}

/**
 * A window beside the tool panel of the 圖像編輯器. It is not a modal dialog, so the canvas can still be used, and dialogs
 * opened from it are above it.
 */
export function ToolWindow({
  id,
  title,
  toolPanelElement,
  triggerElement,
  closesOnOutside = true,
  isLeaving = false,
  testId,
  onClose,
  children,
}: ToolWindowProps) {
  const box = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const left = useRightEdgeOf(toolPanelElement);
  const latestOnClose = useLatest(onClose);

  useEffect(() => {
    if (!closesOnOutside || isLeaving) return;
    const handle = ({ target }: MouseEvent) => {
      const isInside = [box.current, triggerElement].some((element) => element?.contains(target as Node));
      if (!isInside) latestOnClose.read()();
    };
    // This runs in the capture phase, because handlers of the page may remove the clicked element.
    document.addEventListener('click', handle, true);
    return () => document.removeEventListener('click', handle, true);
  }, [closesOnOutside, isLeaving, triggerElement, latestOnClose]);

  useLayoutEffect(() => {
    if (isLeaving) return;
    const element = box.current;
    element?.focus({ preventScroll: true });
    return () => {
      if (element?.contains(document.activeElement)) triggerElement?.focus({ preventScroll: true });
    };
  }, [isLeaving, triggerElement]);

  return createPortal(
    <div
      ref={box}
      id={id}
      role="dialog"
      tabIndex={-1}
      inert={isLeaving}
      aria-labelledby={titleId}
      data-tool-window=""
      data-test={testId}
      // React also passes clicks to the tool panel, although the window is elsewhere on the page.
      onClick={(event) => event.stopPropagation()}
      onKeyDown={({ key, target, nativeEvent }) => {
        // React also passes on the keys of a dialog that was opened from here.
        if (key === 'Escape' && !isImeKey(nativeEvent) && box.current?.contains(target as Node)) onClose();
      }}
      style={{ '--beside-tools': `${left + GAP}px` } as CSSProperties}
      className={cn(
        'fixed inset-x-4 top-title-bar bottom-20 z-45 mt-4 flex flex-col rounded-xl border border-line bg-surface-2 text-sm shadow-xl outline-none',
        'min-[769px]:right-auto min-[769px]:bottom-2 min-[769px]:left-[min(var(--beside-tools),100vw-20.5rem)] min-[769px]:mt-2 min-[769px]:w-80',
        'transition-[opacity,translate] duration-200 ease-out starting:-translate-x-2.5 starting:opacity-0',
        isLeaving && '-translate-x-2.5 opacity-0 duration-150',
      )}
    >
      <header role="none" className="flex shrink-0 items-center justify-between px-3 py-2">
        <h2 id={titleId} className="font-semibold">
          {title}
        </h2>
        <IconButton label="關閉" onClick={onClose}>
          <EditorIcon name="x" size={16} />
        </IconButton>
      </header>
      {children}
    </div>,
    document.body,
  );
}

const GAP = 8;

function useRightEdgeOf(element: HTMLElement | null): number {
  const [edge, setEdge] = useState(() => rightEdgeOf(element));
  useLayoutEffect(() => {
    const measure = () => setEdge(rightEdgeOf(element));
    measure();
    window.addEventListener('resize', measure);
    return () => window.removeEventListener('resize', measure);
  }, [element]);
  return edge;
}

const rightEdgeOf = (element: HTMLElement | null) => element?.getBoundingClientRect().right ?? 0;
