import { createUnsavedWork } from '../../workspace/unsaved-work';
import { endTyping } from '../keyboard/end-typing';

/** The unsaved work of this window. Forms and stores add themselves while they exist. */
export const pageUnsavedWork = createUnsavedWork();

if ('window' in globalThis) {
  pageUnsavedWork.guard(window);
  // This comes first, so that text boxes that save when they lose the focus have passed on their text.
  pageUnsavedWork.hold({ questionBefore: () => null, store: endTyping });
}
