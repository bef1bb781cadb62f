export interface PointerKind {
  /** Whether the page is worked with a finger or a pen now. */
  isTouch(): boolean;
  /** The listener hears each change. Returns the function that unsubscribes. */
  onChange(listener: (touch: boolean) => void): () => void;
  dispose(): void;
}

export interface PointerKindOptions {
  document: Document;
  matchMedia(query: string): { readonly matches: boolean };
}

/** Follows whether a finger or a mouse works the page; it hears presses only while someone listens. */
export function createPointerKind({ document: page, matchMedia }: PointerKindOptions): PointerKind {
  let touch = matchMedia('(pointer: coarse)').matches;
  let listeners: readonly ((touch: boolean) => void)[] = [];

  function hear({ pointerType }: PointerEvent): void {
    const next = isFingerLike(pointerType);
    if (next === touch) return;
    touch = next;
    for (const listener of listeners) listener(touch);
  }

  /** Replaced, never changed in place: a listener may take itself off while the list is walked. */
  function setListeners(next: typeof listeners): void {
    listeners = next;
    if (next.length > 0) page.addEventListener('pointerdown', hear, true);
    else page.removeEventListener('pointerdown', hear, true);
  }

  return {
    isTouch: () => touch,
    onChange(listener) {
      // An entry of its own, since one function may listen twice.
      const entry = (next: boolean) => listener(next);
      setListeners([...listeners, entry]);
      return () => setListeners(listeners.filter((other) => other !== entry));
    },
    dispose: () => setListeners([]),
  };
}

/** Whether a press of this pointer type takes the rules of touch. */
export function isFingerLike(pointerType: string): boolean {
  return pointerType === 'touch' || pointerType === 'pen';
}
