/*
 * Shows a value as a pressable face and, while `open` is true, a Radix popover that covers it. The
 * parent owns `open`, so a press measures the element to cover and then asks through
 * `onOpenChange`. The measurement sets the popover's anchor, offset and minimum height. A ref
 * remembers how the box was left until it closes, which decides where the focus goes.
 */
import { Popover } from 'radix-ui';
import {
  cloneElement,
  useMemo,
  useRef,
  useState,
  type MouseEvent,
  type ReactElement,
  type ReactNode,
  type Ref,
} from 'react';
import { windowPadding } from '../window-padding';

/**
 * The face is cloned with these props and must pass them to its element. Without the ref, the
 * popover is not rendered.
 */
interface FaceProps {
  ref?: Ref<HTMLElement>;
  onClick?: (event: MouseEvent<HTMLElement>) => void;
  'aria-haspopup'?: 'dialog';
  'aria-expanded'?: boolean;
}

export interface FloatingEditBoxProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What a person presses; it shows the value. */
  face: ReactElement<FaceProps>;
  /** Where the focus and the caret go as the box opens. */
  onOpenAutoFocus?: (event: Event) => void;
  /** The element that the box lies over; the face itself when absent. */
  anchor?: (face: HTMLElement) => HTMLElement;
  label: string;
  testId: string;
  children: ReactNode;
}

/** An editing box laid over the element whose value is changed in it, growing over whatever lies below. */
export function FloatingEditBox({
  open,
  onOpenChange,
  face,
  onOpenAutoFocus,
  anchor,
  label,
  testId,
  children,
}: FloatingEditBoxProps) {
  const [faceElement, setFaceElement] = useState<HTMLElement | null>(null);
  const [pressed, setPressed] = useState<{ element: HTMLElement; height: number } | null>(null);
  const isLeftByOutside = useRef(false);

  const place = pressed?.element ?? faceElement;
  const anchorRef = useMemo(() => ({ current: place as HTMLElement }), [place]);
  // A pressed element 32px high gives a `sideOffset` of -32, which lifts the box from below the
  // element to over it. If the parent opens the box before any press, the height is 0 and the box
  // starts below the face.
  const height = pressed?.height ?? 0;

  const press = (event: MouseEvent<HTMLElement>) => {
    // The clone replaces the face's own `onClick`, so it is called here.
    face.props.onClick?.(event);
    const element = anchor?.(event.currentTarget) ?? event.currentTarget;
    setPressed({ element, height: element.getBoundingClientRect().height });
    onOpenChange(true);
  };

  return (
    <>
      {cloneElement(face, {
        ref: setFaceElement,
        'aria-haspopup': 'dialog',
        'aria-expanded': open,
        onClick: press,
      })}
      {open && faceElement && (
        <Popover.Root open onOpenChange={onOpenChange}>
          <Popover.Anchor virtualRef={anchorRef} />
          <Popover.Portal>
            <Popover.Content
              aria-label={label}
              data-test={testId}
              side="bottom"
              align="start"
              sideOffset={-height}
              collisionPadding={windowPadding()}
              style={{ width: 'var(--radix-popover-trigger-width)', minHeight: height }}
              className="z-50 flex max-h-(--radix-popper-available-height) flex-col overflow-y-auto rounded-md border border-primary bg-surface-3 shadow-lg"
              onOpenAutoFocus={onOpenAutoFocus}
              onEscapeKeyDown={() => {
                // If the parent kept the box open after a press outside, the ref is still true.
                // Escape must return the focus to the face even then.
                isLeftByOutside.current = false;
              }}
              onInteractOutside={() => {
                isLeftByOutside.current = true;
              }}
              onCloseAutoFocus={(event) => {
                event.preventDefault();
                // After a press outside, the focus is not pulled back from what the person
                // pressed.
                if (!isLeftByOutside.current) faceElement.focus();
                isLeftByOutside.current = false;
              }}
            >
              {children}
            </Popover.Content>
          </Popover.Portal>
        </Popover.Root>
      )}
    </>
  );
}
