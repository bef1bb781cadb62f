import { cn } from '@velmora/core/look/cn';
import { usePresence } from '@velmora/ui/use-presence';
import { type ComponentProps, createContext, type ReactNode, use, useState } from 'react';
import { createPortal } from 'react-dom';

const LEAVE_MS = 150;

/**
 * On a phone the toolbar is above the tool panel at the bottom. Elsewhere it is at the top of the canvas, where it
 * leaves room for the 「圖層」 button in the corner.
 */
const PLACE_CLASS =
  'absolute inset-x-2 bottom-20 z-40 md:inset-x-20 md:top-4 md:bottom-auto md:mx-auto md:w-fit';

/** On a phone the tools scroll sideways. In a wider window they use a second row if there is no room. */
const TOOLS_CLASS =
  'flex [scrollbar-width:none] items-center justify-center-safe gap-2 overflow-x-auto p-2 md:flex-wrap md:overflow-x-visible';

/** Browsers render text above a canvas less sharply, unless it has an opaque background without round corners. */
const GROUND_CLASS =
  'rounded-xl border border-line bg-surface-2 shadow-md before:absolute before:inset-1 before:-z-10 before:bg-surface-2';

const MOTION_CLASS =
  'transition-[opacity,translate] duration-150 ease-out starting:translate-y-2.5 starting:opacity-0 md:starting:-translate-y-2.5';

const LEAVING_CLASS = 'translate-y-2.5 opacity-0 md:-translate-y-2.5';

const ToolbarFrame = createContext<HTMLElement | null>(null);

export interface EditorToolbarProps {
  show: boolean;
  children: ReactNode;
}

/** The floating toolbar of one mode. It stays mounted until it has faded out. */
export function EditorToolbar({ show, children }: EditorToolbarProps) {
  const isPresent = usePresence(show, LEAVE_MS);
  const [frame, setFrame] = useState<HTMLElement | null>(null);
  // The last tools are kept while the toolbar fades out. Otherwise it would get narrower if a tool disappears with the
  // mode.
  const [tools, setTools] = useState(children);
  if (show && tools !== children) setTools(children);
  if (!isPresent) return null;
  return (
    <div
      ref={setFrame}
      data-test="editor-toolbar"
      inert={!show}
      className={cn(PLACE_CLASS, GROUND_CLASS, MOTION_CLASS, !show && LEAVING_CLASS)}
    >
      <div className={TOOLS_CLASS}>
        <ToolbarFrame value={frame}>{tools}</ToolbarFrame>
      </div>
    </div>
  );
}

/**
 * A panel below the toolbar, which is hidden together with it. It is outside of the row of tools, because that scrolls.
 */
export function ToolbarPanel({ className, ...rest }: ComponentProps<'div'>) {
  const frame = use(ToolbarFrame);
  return (
    frame &&
    createPortal(
      <div
        {...rest}
        className={cn(
          'absolute bottom-full left-1/2 mb-2 -translate-x-1/2 rounded-xl border border-line bg-surface-2 shadow-md md:top-18 md:bottom-auto md:mb-0',
          className,
        )}
      />,
      frame,
    )
  );
}

export function ToolbarLabel({ className, ...rest }: ComponentProps<'span'>) {
  return <span {...rest} className={cn('text-xs font-semibold whitespace-nowrap text-muted', className)} />;
}

/** The line between two groups of tools. */
export function ToolbarDivider() {
  return <span className="h-6 w-px shrink-0 bg-line" />;
}
