const CONTROL = 'a, button, input, select, textarea, [role^=menuitem]';
const DRAGGED = '[draggable=true]';

const isUnselectable = (element: Element) => getComputedStyle(element).userSelect === 'none';

/**
 * After Ctrl+A, or a double click beside a canvas, text of the page is selected. The browser takes the next pull for a drag
 * of that text, and the canvas hears no more of it. So where nothing can be selected, a press ends the selection, as a press
 * on words does, and no drag of text or of a picture begins. A drag that a part of the page offers by itself goes on.
 */
export function keepTextStill(page: Window): () => void {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };

  const hearPress = ({ target }: PointerEvent) => {
    const selection = page.getSelection();
    if (!selection || selection.isCollapsed || !(target instanceof Element)) return;
    // A toolbar acts on the words that are selected in its editor.
    const holder = selection.anchorNode;
    if ((holder instanceof HTMLElement ? holder : holder?.parentElement)?.isContentEditable) return;
    if (target.closest(DRAGGED) || (isUnselectable(target) && !target.closest(CONTROL))) {
      selection.removeAllRanges();
    }
  };
  const hearDrag = (event: DragEvent) => {
    const target = event.target instanceof Element ? event.target : (event.target as Node).parentElement;
    if (target && !target.closest(DRAGGED) && isUnselectable(target)) event.preventDefault();
  };
  page.addEventListener('pointerdown', hearPress, options);
  page.addEventListener('dragstart', hearDrag, options);
  return () => listening.abort();
}
