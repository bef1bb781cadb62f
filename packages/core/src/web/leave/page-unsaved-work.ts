import { systemTimers } from '../../time/timers';
import { createUnsavedWork } from '../../workspace/unsaved-work';
import { endTyping, followTyping } from '../keyboard/current-typing';

/** The unsaved work of this window. Forms and stores add themselves while they exist. */
export const pageUnsavedWork = createUnsavedWork(systemTimers, () => navigator.onLine);

if ('window' in globalThis) {
  pageUnsavedWork.guard(window);
  followTyping();
  // Added before all other work. So a text box that saves when it loses the focus has passed on its text before the
  // others are asked.
  pageUnsavedWork.hold({ questionBefore: () => null, store: endTyping });
}
