import { isBehindDialog } from '@velmora/core/web/keyboard/keep-undo-in-front';
import { isEditStep } from '../../shared/page-menu-actions';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

type PageActionSource = Pick<VelmoraDesktop['titleBarMenus'], 'onPageAction'>;

/**
 * Carries out the Edit Menu's undo and redo in the focused text box. An editor gets the same event as from the
 * browser, handles it and prevents its default. For a plain text box, the browser does it.
 */
export function followEditSteps(menus: PageActionSource): () => void {
  return menus.onPageAction((action) => {
    if (!isEditStep(action)) return;
    const inputType = action === 'undo' ? 'historyUndo' : 'historyRedo';
    const step = new InputEvent('beforeinput', { inputType, bubbles: true, cancelable: true });
    if (document.activeElement?.dispatchEvent(step)) undoInFront(action);
  });
}

/**
 * The browser does not announce the change of a command. If it has changed a text box behind a dialog, the change is
 * reverted before anything else notices it.
 */
function undoInFront(action: 'undo' | 'redo'): void {
  // The browser moves the focus to the text box that it changes.
  const focused = document.activeElement;
  let wasBehind = false;
  const handle = (event: Event) => {
    if (!isBehindDialog(event.target as Element, focused)) return;
    wasBehind = true;
    event.stopImmediatePropagation();
  };
  window.addEventListener('input', handle, true);
  document.execCommand(action);
  if (wasBehind) document.execCommand(action === 'undo' ? 'redo' : 'undo');
  window.removeEventListener('input', handle, true);
}
