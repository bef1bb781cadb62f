import { cn } from '@velmora/core/look/cn';
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { registerMenu } from '@velmora/core/web/keyboard/page-keys';
import { DropdownMenu } from 'radix-ui';
import {
  useCallback,
  useEffect,
  useRef,
  useState,
  type ComponentProps,
  type PointerEvent,
  type ReactNode,
} from 'react';
import { Icon } from '../button/icon';
import { readRootFontSize } from '../read-root-font-size';
import { windowPadding } from '../window-padding';
import { ACTION_MENU_BOX_CLASS } from './action-menu-look';
import { ActionMenuRows } from './action-menu-rows';
import type { Point } from './menu-reference';
import type { Rectangle } from './crossing-area';
import { RETURNS_TO_TEXT } from './return-focus';

/** The classes and their widths in rem, which are needed to check whether a menu fits beside its row. */
const MENU_WIDTHS = {
  action: { className: 'w-60', rem: 15 },
  /** For choices with a second line. */
  wide: { className: 'w-72', rem: 18 },
};
const SIDE_OFFSET = 4;

/** The offset is that of the menu's border and padding, so that its first item is level with the row. */
const BESIDE = { side: 'right', align: 'start', alignOffset: -5 } as const;
/** In a narrow window, the menu covers the rows below. */
const UNDER = { side: 'bottom', align: 'end' } as const;

/** How the row was last reached. */
type ReachedBy = 'press' | 'mouse' | 'key';

/** The functions with which a row reports the pointer to its list. */
export interface SubmenuRowHover {
  rowMove(point: Point): void;
  rowLeave(point: Point, menu: Rectangle | null): void;
  menuEnter(): void;
  menuLeave(): void;
}

export interface SubmenuRowProps {
  label: string;
  /** The current value of the row. */
  value?: string;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  rows?: readonly ActionMenuRow[];
  /** The content of the menu, in place of `rows`. */
  children?: ReactNode;
  wide?: boolean;
  className?: string;
  rowAttributes?: ComponentProps<'button'> & { 'data-test'?: string };
  /** Without it, the menu opens only by a press or a key. */
  hover?: SubmenuRowHover;
}

/** A row that opens a menu beside it, for a panel that is not itself a menu. */
export function SubmenuRow({
  label,
  value,
  open,
  onOpenChange,
  rows,
  children,
  wide = false,
  className,
  rowAttributes,
  hover,
}: SubmenuRowProps) {
  const width = wide ? MENU_WIDTHS.wide : MENU_WIDTHS.action;
  const row = useRef<HTMLButtonElement>(null);
  const box = useRef<HTMLDivElement | null>(null);
  const reachedBy = useRef<ReachedBy>('press');
  const [placement, setPlacement] = useState<typeof BESIDE | typeof UNDER>(BESIDE);

  // The menu is rendered inside of the surrounding landmark, if there is one.
  const [region, setRegion] = useState<Element | null>(null);
  useEffect(() => setRegion(row.current?.closest('[role=region]') ?? null), []);

  const attachBox = useCallback((element: HTMLDivElement | null) => {
    box.current = element;
    if (element) keepFocusFromMouse(element, reachedBy);
    return registerMenu(element);
  }, []);
  const measure = () => {
    if (row.current) setPlacement(placementFor(row.current, width));
  };

  return (
    <DropdownMenu.Root open={open} onOpenChange={onOpenChange} modal={false}>
      <DropdownMenu.Trigger
        {...rowAttributes}
        ref={row}
        className={cn('flex w-full items-center gap-2 text-left', className)}
        onPointerEnter={(event) => {
          if (hover && isMouse(event)) measure();
        }}
        onPointerMove={(event) => {
          if (!isMouse(event)) return;
          reachedBy.current = 'mouse';
          hover?.rowMove(pointOf(event));
        }}
        onPointerLeave={(event) => {
          if (isMouse(event)) {
            hover?.rowLeave(pointOf(event), box.current?.getBoundingClientRect() ?? null);
          }
        }}
        onPointerDown={(event) => {
          reachedBy.current = 'press';
          // Radix would close the menu that was opened by hovering.
          if (hover && open && isMouse(event)) event.preventDefault();
          else measure();
        }}
        onKeyDown={(event) => {
          reachedBy.current = 'key';
          measure();
          if (event.key !== 'ArrowRight') return;
          event.preventDefault();
          if (open) box.current?.focus();
          else onOpenChange(true);
        }}
      >
        <span className="min-w-0 grow truncate">{toVisibleText(label)}</span>
        {value && <span className="max-w-32 truncate text-xs text-muted">{toVisibleText(value)}</span>}
        <Icon name="chevronRight" className="shrink-0 text-muted" />
      </DropdownMenu.Trigger>
      <DropdownMenu.Portal container={region}>
        <DropdownMenu.Content
          {...placement}
          ref={attachBox}
          aria-label={label}
          aria-labelledby={undefined}
          sideOffset={SIDE_OFFSET}
          collisionPadding={windowPadding()}
          className={cn(ACTION_MENU_BOX_CLASS, 'cursor-default', width.className)}
          onPointerEnter={(event) => {
            if (isMouse(event)) hover?.menuEnter();
          }}
          onPointerLeave={(event) => {
            if (isMouse(event)) hover?.menuLeave();
          }}
          onKeyDown={(event) => {
            if (event.key !== 'ArrowLeft') return;
            event.preventDefault();
            onOpenChange(false);
          }}
          // The surrounding panel handles its own Escape.
          onEscapeKeyDown={(event) => event.stopPropagation()}
          onPointerDownOutside={(event) => {
            if (event.target instanceof Node && row.current?.contains(event.target)) event.preventDefault();
          }}
          // The menu of another row may already have the focus, and would close if it lost it.
          {...RETURNS_TO_TEXT}
        >
          {rows ? <ActionMenuRows rows={rows} /> : children}
        </DropdownMenu.Content>
      </DropdownMenu.Portal>
    </DropdownMenu.Root>
  );
}

function placementFor(row: Element, width: { rem: number }): typeof BESIDE | typeof UNDER {
  const room = window.innerWidth - row.getBoundingClientRect().right;
  return room >= width.rem * readRootFontSize() + SIDE_OFFSET + windowPadding().right ? BESIDE : UNDER;
}

/** A menu that was opened with the mouse does not change the focus until the mouse moves over its items. */
function keepFocusFromMouse(box: HTMLElement, reachedBy: { readonly current: ReachedBy }): void {
  box.focus = (options) => {
    if (reachedBy.current === 'mouse' && !box.contains(document.activeElement)) return;
    HTMLElement.prototype.focus.call(box, options);
  };
}

function isMouse(event: PointerEvent): boolean {
  return event.pointerType === 'mouse';
}

function pointOf(event: PointerEvent): Point {
  return { x: event.clientX, y: event.clientY };
}
