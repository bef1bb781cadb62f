import { isEditStep } from '../../shared/page-menu-actions';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

type PageActionSource = Pick<VelmoraDesktop['titleBarMenus'], 'onPageAction'>;

/**
 * Takes the Edit Menu's steps back and forth in the box that has the focus. An editor hears them as the browser would
 * tell them, and prevents the event. A plain box leaves them to the browser.
 */
export function followEditSteps(menus: PageActionSource): () => void {
  return menus.onPageAction((action) => {
    if (!isEditStep(action)) return;
    const inputType = action === 'undo' ? 'historyUndo' : 'historyRedo';
    const step = new InputEvent('beforeinput', { inputType, bubbles: true, cancelable: true });
    if (document.activeElement?.dispatchEvent(step)) document.execCommand(action);
  });
}
