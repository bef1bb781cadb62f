import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import { Popover } from 'radix-ui';
import {
  cloneElement,
  useLayoutEffect,
  useRef,
  useState,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  type Ref,
  type WheelEvent,
} from 'react';
import { windowPadding } from '../../window-padding';

interface FaceProps {
  ref?: Ref<HTMLElement>;
  onClick?: (event: MouseEvent<HTMLElement>) => void;
  'aria-haspopup'?: 'dialog';
  'aria-expanded'?: boolean;
}

interface EditBoxProps {
  onOpenChange: (open: boolean) => void;
  /** Called when the input opens, to decide where the focus and the caret go. */
  onOpenAutoFocus?: (event: Event) => void;
  /** Returns the element that the input covers. The default is the pressed element. */
  anchor?: (face: HTMLElement) => HTMLElement;
  label: string;
  testId: string;
  children: ReactNode;
}

export interface FloatingEditBoxProps extends EditBoxProps {
  open: boolean;
  /** The element that shows the value and opens the input when it is pressed. */
  face: ReactElement<FaceProps>;
}

/** An input that covers the element whose value it changes. It can grow over the content below. */
export function FloatingEditBox({ open, face, ...box }: FloatingEditBoxProps) {
  const [faceElement, setFaceElement] = useState<HTMLElement | null>(null);
  return (
    <>
      {cloneElement(face, {
        ref: setFaceElement,
        'aria-haspopup': 'dialog',
        'aria-expanded': open,
        onClick(event: MouseEvent<HTMLElement>) {
          face.props.onClick?.(event);
          box.onOpenChange(true);
        },
      })}
      {open && faceElement && <EditBox {...box} face={faceElement} />}
    </>
  );
}

function EditBox({
  face,
  onOpenChange,
  onOpenAutoFocus,
  anchor,
  label,
  testId,
  children,
}: EditBoxProps & { face: HTMLElement }) {
  const [{ place, width, height }] = useState(() => {
    const element = anchor?.(face) ?? face;
    const { width, height } = element.getBoundingClientRect();
    return { place: { current: element }, width, height };
  });
  const isLeftByOutside = useRef(false);
  const content = useRef<HTMLDivElement>(null);

  // Radix returns the focus with a timer. If Tab was pressed directly after Enter, it would start at the top of the
  // page.
  useLayoutEffect(
    () => () => {
      // This is read here, because the portal renders its content after this effect.
      const box = content.current;
      if (box?.contains(document.activeElement) && !isLeftByOutside.current) face.focus();
    },
    [face],
  );

  return (
    <Popover.Root open onOpenChange={onOpenChange}>
      <Popover.Anchor virtualRef={place} />
      <Popover.Portal>
        <Popover.Content
          ref={content}
          aria-label={label}
          data-test={testId}
          side="bottom"
          align="start"
          sideOffset={-height}
          collisionPadding={windowPadding()}
          // Radix sets its variable only after the input has the focus, which scrolls a long text to the caret.
          style={{ width: `var(--radix-popover-trigger-width, ${width}px)`, minHeight: height }}
          className="z-50 flex max-h-(--radix-popper-available-height) flex-col overflow-y-auto rounded-md border border-primary bg-surface-3 shadow-lg"
          onOpenAutoFocus={onOpenAutoFocus}
          onMouseDown={(event) => {
            // In a tall cell, the box is higher than its text. A press below the text must not take the focus from it.
            if (event.target === event.currentTarget) event.preventDefault();
          }}
          onWheel={(event) => scrollBelow(face, event)}
          onEscapeKeyDown={() => {
            isLeftByOutside.current = false;
          }}
          onInteractOutside={() => {
            isLeftByOutside.current = true;
          }}
          onCloseAutoFocus={(event) => {
            event.preventDefault();
            // The press that closes this input may have opened another one, which already has the focus.
            const isFocusFree = !focusIsHeld();
            if (isFocusFree && !isLeftByOutside.current) face.focus();
            isLeftByOutside.current = false;
          }}
        >
          {children}
        </Popover.Content>
      </Popover.Portal>
    </Popover.Root>
  );
}

/**
 * The input is not inside the list that it covers, so the browser would scroll nothing while the pointer is on it. A long
 * text scrolls by itself.
 */
function scrollBelow(face: HTMLElement, { target, deltaX, deltaY }: WheelEvent): void {
  const { scrollHeight, clientHeight } = target as Element;
  if (scrollHeight > clientHeight) return;
  let list = face.parentElement;
  while (list && !/auto|scroll/.test(getComputedStyle(list).overflow)) list = list.parentElement;
  list?.scrollBy(deltaX, deltaY);
}
