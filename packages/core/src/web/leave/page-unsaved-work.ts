import { createUnsavedWork } from '../../workspace/unsaved-work';
import { endTyping } from '../keyboard/end-typing';

/** The unsaved work of this window. Whatever holds some puts it here by being built, and takes it off at its end. */
export const pageUnsavedWork = createUnsavedWork();

if ('window' in globalThis) {
  pageUnsavedWork.guard(window);
  // First, so that the boxes that save when they lose the focus have handed on their words.
  pageUnsavedWork.hold({ questionBefore: () => null, store: endTyping });
}
