/** What a menu is placed at: anything that knows its rectangle in the window. An element does. */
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

/** A copy that stays where the reference is now. */
export function fixedReference(reference: MenuReference): MenuReference {
  const { left, top, width, height } = reference.getBoundingClientRect();
  return { getBoundingClientRect: () => ({ left, top, width, height }) };
}

/**
 * Makes an element answer the reference's rectangle as its own, and lays its box there: the positioning library
 * also watches that box, and would measure again and again if it stood elsewhere.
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

/** A key that is new with each reference, so that a new one moves the menu. */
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
