export interface PointerKind {
  /** Whether a finger or a pen is being used. */
  isTouch(): boolean;
  /** Calls the listener at each change. Returns the function that unsubscribes. */
  onChange(listener: (touch: boolean) => void): () => void;
  dispose(): void;
}

export interface PointerKindOptions {
  document: Document;
  matchMedia(query: string): { readonly matches: boolean };
}

/** Observes whether the person uses a finger or a mouse. Only active while there are listeners. */
export function createPointerKind({ document: page, matchMedia }: PointerKindOptions): PointerKind {
  let touch = matchMedia('(pointer: coarse)').matches;
  let listeners: readonly ((touch: boolean) => void)[] = [];

  function handle({ pointerType }: PointerEvent): void {
    const next = isFingerLike(pointerType);
    if (next === touch) return;
    touch = next;
    for (const listener of listeners) listener(touch);
  }

  /** The array is replaced, never changed in place, because a listener may unsubscribe during the loop. */
  function setListeners(next: typeof listeners): void {
    listeners = next;
    if (next.length > 0) page.addEventListener('pointerdown', handle, true);
    else page.removeEventListener('pointerdown', handle, true);
  }

  return {
    isTouch: () => touch,
    onChange(listener) {
      // A separate function for each call, because the same listener may be added twice.
      const entry = (next: boolean) => listener(next);
      setListeners([...listeners, entry]);
      return () => setListeners(listeners.filter((other) => other !== entry));
    },
    dispose: () => setListeners([]),
  };
}

/** Whether this type of pointer is treated as a touch. */
export function isFingerLike(pointerType: string): boolean {
  return pointerType === 'touch' || pointerType === 'pen';
}
