/** Something that knows its rectangle in the window, at which a menu can be positioned. Every element does. */
export interface MenuReference {
  getBoundingClientRect(): Readonly<Pick<DOMRect, 'left' | 'top' | 'width' | 'height'>>;
}

export interface Point {
  readonly x: number;
  readonly y: number;
}

export function referenceAt({ x, y }: Point): MenuReference {
  const rectangle = { left: x, top: y, width: 0, height: 0 };
  return { getBoundingClientRect: () => rectangle };
}

/**
 * Makes an element return the reference's rectangle as its own, and moves it there. The move is needed because the
 * positioning library also observes the element's real position, and would otherwise measure again and again.
 */
export function anchorAt(anchor: HTMLElement, reference: MenuReference): void {
  anchor.getBoundingClientRect = () => {
    const { left, top, width, height } = reference.getBoundingClientRect();
    Object.assign(anchor.style, {
      left: `${left}px`,
      top: `${top}px`,
      width: `${width}px`,
      height: `${height}px`,
    });
    return new DOMRect(left, top, width, height);
  };
}

const NUMBERS = new WeakMap<MenuReference, number>();
let lastNumber = 0;

/** Returns a key that changes with each reference, so that a new one moves the menu. */
export function anchorKey(reference: MenuReference | undefined): string {
  if (!reference) return 'none';
  let number = NUMBERS.get(reference);
  if (number === undefined) {
    lastNumber += 1;
    number = lastNumber;
    NUMBERS.set(reference, number);
  }
  return `reference-${number}`;
}
