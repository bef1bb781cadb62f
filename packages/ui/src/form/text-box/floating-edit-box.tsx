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
  /** Where the focus and the caret go as the box opens. */
  onOpenAutoFocus?: (event: Event) => void;
  /** The element that the box lies over; the face itself when absent. */
  anchor?: (face: HTMLElement) => HTMLElement;
  label: string;
  testId: string;
  children: ReactNode;
}

export interface FloatingEditBoxProps extends EditBoxProps {
  open: boolean;
  /** What a person presses; it shows the value. */
  face: ReactElement<FaceProps>;
}

/** An editing box laid over the element whose value is changed in it, growing over whatever lies below. */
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
  const [{ place, height }] = useState(() => {
    const element = anchor?.(face) ?? face;
    return { place: { current: element }, height: element.getBoundingClientRect().height };
  });
  const isLeftByOutside = useRef(false);
  const content = useRef<HTMLDivElement>(null);

  // Radix gives the focus back after a timer. A Tab pressed right after the Enter would start from the top of the page.
  useLayoutEffect(
    () => () => {
      // Read here, since the portal draws the content after this effect.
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
          style={{ width: 'var(--radix-popover-trigger-width)', minHeight: height }}
          className="z-50 flex max-h-(--radix-popper-available-height) flex-col overflow-y-auto rounded-md border border-primary bg-surface-3 shadow-lg"
          onOpenAutoFocus={onOpenAutoFocus}
          onEscapeKeyDown={() => {
            isLeftByOutside.current = false;
          }}
          onInteractOutside={() => {
            isLeftByOutside.current = true;
          }}
          onCloseAutoFocus={(event) => {
            event.preventDefault();
            // The press that closes this box may have opened another one, which has the focus by now.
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
