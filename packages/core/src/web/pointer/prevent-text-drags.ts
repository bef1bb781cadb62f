const CONTROL = 'a, button, input, select, textarea, [role^=menuitem]';
const DRAGGED = '[draggable=true]';

const isUnselectable = (element: Element) => getComputedStyle(element).userSelect === 'none';

/**
 * Text of the page may be selected, for example by Ctrl+A or by a double click beside a canvas. The browser would then
 * drag that text instead of what is on the canvas. So a click where nothing can be selected removes the selection, and
 * no drag of text or of a picture begins there. Elements that are meant to be dragged still work.
 */
export function preventTextDrags(page: Window): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };

  const handlePress = ({ target }: PointerEvent) => {
    const selection = page.getSelection();
    if (!selection || selection.isCollapsed || !(target instanceof Element)) return;
    // Text that is selected in an editor stays selected, because the buttons of a toolbar apply to it.
    const holder = selection.anchorNode;
    if ((holder instanceof HTMLElement ? holder : holder?.parentElement)?.isContentEditable) return;
    if (target.closest(DRAGGED) || (isUnselectable(target) && !target.closest(CONTROL))) {
      selection.removeAllRanges();
    }
  };
  const handleDrag = (event: DragEvent) => {
    const target = event.target instanceof Element ? event.target : (event.target as Node).parentElement;
    if (target && !target.closest(DRAGGED) && isUnselectable(target)) event.preventDefault();
  };
  page.addEventListener('pointerdown', handlePress, options);
  page.addEventListener('dragstart', handleDrag, options);
  return () => listening.abort();
}
