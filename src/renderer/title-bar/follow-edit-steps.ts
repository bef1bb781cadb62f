import { isEditStep } from '../../shared/page-menu-actions';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

type PageActionSource = Pick<VelmoraDesktop['titleBarMenus'], 'onPageAction'>;

/**
 * Carries out the Edit Menu's undo and redo in the focused text box. It gets the same event as from the browser, which
 * an editor or `keepUndoInBox` handles. Before that has loaded, as on the Login Screen, the browser does it.
 */
export function followEditSteps(menus: PageActionSource): () => void {
  return menus.onPageAction((action) => {
    if (!isEditStep(action)) return;
    const inputType = action === 'undo' ? 'historyUndo' : 'historyRedo';
    const step = new InputEvent('beforeinput', { inputType, bubbles: true, cancelable: true });
    if (document.activeElement?.dispatchEvent(step)) document.execCommand(action);
  });
}
