import { cn } from '@velmora/core/look/cn';
import { DropdownMenu as Kit } from 'radix-ui';
import { useCallback, useEffect, useRef, useState, type ComponentProps } from 'react';
import { windowPadding } from '../window-padding';
import { DropdownMenuCheck } from './dropdown-menu-check';
import { MENU_BOX_CLASS, MENU_ROW_CLASS, MENU_ROW_HOVER_CLASS } from './dropdown-menu-look';
import { preventFocusMove, refuseFocus, sendFocusBack } from './leave-focus';
import { convexHull, containsPoint, type Polygon } from './crossing-area';
import type { Point } from './menu-reference';

/** How long the pointer may take to move from the item into the submenu. */
const GRACE_MS = 300;

export interface DropdownMenuSubProps extends Omit<ComponentProps<'div'>, 'ref' | 'dir'> {
  label: string;
  /** If given, there is room for a check mark. */
  checked?: boolean;
  'data-test'?: string;
}

/** An item of a `DropdownMenu` that opens a submenu beside it. It opens only with the pointer. */
export function DropdownMenuSub({ label, checked, className, children, ...rest }: DropdownMenuSubProps) {
  const [isOpen, setIsOpen] = useState(false);
  const [boxId, setBoxId] = useState<string>();
  const row = useRef<HTMLDivElement>(null);
  const box = useRef<HTMLDivElement | null>(null);
  const grace = useRef<{ area: Polygon; until: number } | null>(null);

  const attachBox = useCallback((element: HTMLDivElement | null) => {
    box.current = refuseFocus(element);
    setBoxId(element?.id);
  }, []);

  useEffect(() => {
    if (!isOpen) return;
    // Radix notices by the focus that the pointer has moved to another item, but the items of this menu never get the
    // focus.
    const follow = (event: PointerEvent) => {
      if (event.pointerType !== 'mouse' || !row.current || !isRowBeside(event.target, row.current)) return;
      const point = { x: event.clientX, y: event.clientY };
      const { area, until } = grace.current ?? { area: [], until: 0 };
      if (Date.now() >= until || !containsPoint(convexHull(area), point)) setIsOpen(false);
    };
    document.addEventListener('pointermove', follow, true);
    return () => document.removeEventListener('pointermove', follow, true);
  }, [isOpen]);

  return (
    <Kit.Sub open={isOpen} onOpenChange={setIsOpen}>
      <Kit.SubTrigger
        ref={row}
        tabIndex={undefined}
        aria-label={checked ? `${label}，已選` : undefined}
        aria-controls={boxId}
        className={cn(MENU_ROW_CLASS, 'data-[state=open]:bg-surface-hover', MENU_ROW_HOVER_CLASS)}
        onPointerLeave={(event) => {
          if (event.pointerType !== 'mouse' || !box.current) return;
          const area = graceArea({ x: event.clientX, y: event.clientY }, box.current);
          grace.current = { area, until: Date.now() + GRACE_MS };
        }}
      >
        {checked !== undefined && <DropdownMenuCheck checked={checked} />}
        <span className="min-w-0 grow truncate">{label}</span>
        <span aria-hidden className="text-xs text-muted">
          ▸
        </span>
      </Kit.SubTrigger>
      <Kit.Portal>
        <Kit.SubContent
          {...rest}
          ref={attachBox}
          tabIndex={-1}
          sideOffset={5}
          alignOffset={-5}
          collisionPadding={windowPadding()}
          className={cn(MENU_BOX_CLASS, className)}
          onMouseDown={preventFocusMove}
          onFocus={sendFocusBack}
          onFocusOutside={(event) => event.preventDefault()}
          onPointerDownOutside={(event) => {
            if (!(event.target instanceof Node && row.current?.contains(event.target))) setIsOpen(false);
          }}
          // Radix would close the whole menu.
          onEscapeKeyDown={(event) => {
            event.preventDefault();
            setIsOpen(false);
          }}
        >
          {children}
        </Kit.SubContent>
      </Kit.Portal>
    </Kit.Sub>
  );
}

/** Returns whether an element is in another item of the same menu. */
function isRowBeside(target: EventTarget | null, row: HTMLElement): boolean {
  const other = target instanceof Element ? target.closest('[role^=menuitem]') : null;
  return other !== null && other !== row && other.closest('[role=menu]') === row.closest('[role=menu]');
}

/**
 * The point where the pointer left the item is moved back by this distance, so that it is inside of the area even if
 * the pointer left to the side.
 */
const BLEED_PX = 5;

/** Returns the area that the pointer may cross between the point where it left an item and the submenu beside it. */
export function graceArea(left: Point, box: HTMLElement): Polygon {
  const { left: boxLeft, right: boxRight, top, bottom } = box.getBoundingClientRect();
  const isOnTheLeft = box.dataset.side === 'left';
  const near = isOnTheLeft ? boxRight : boxLeft;
  const far = isOnTheLeft ? boxLeft : boxRight;
  return [
    { x: left.x + (isOnTheLeft ? BLEED_PX : -BLEED_PX), y: left.y },
    { x: near, y: top },
    { x: far, y: top },
    { x: far, y: bottom },
    { x: near, y: bottom },
  ];
}
