import { type MouseEvent, useEffect, useRef } from 'react';

/**
 * The column titles and page buttons leave the page during the read that they start, and the focus goes with them.
 * This gives it back to the one that was pressed, known by its `data-move`. Returns props for the list's element.
 */
export function useFocusAcrossReads(loading: boolean) {
  const ref = useRef<HTMLDivElement>(null);
  const pressed = useRef<string | undefined>(undefined);

  useEffect(() => {
    const move = pressed.current;
    if (loading || move === undefined) return;
    pressed.current = undefined;
    if (document.activeElement !== document.body) return;

    const find = (selector: string) => ref.current?.querySelector<HTMLElement>(selector);
    // A step that reached the first or last page is now disabled.
    const button = find(`[data-move="${CSS.escape(move)}"]:enabled`) ?? find('[aria-current="page"]');
    button?.focus({ preventScroll: true });
  }, [loading]);

  return {
    ref,
    onClickCapture({ target }: MouseEvent) {
      pressed.current = (target as Element).closest<HTMLElement>('[data-move]')?.dataset.move;
    },
  };
}
