// An event, so that the device clearing need not load the code of the live bodies.
const FORGET = 'velmora:forget-unsent-edits';

/** Has the window give up every edit that it still tries to send, and stop holding its unload for them. */
export const forgetUnsentEdits = (page: EventTarget) => void page.dispatchEvent(new Event(FORGET));

export const onForgetUnsentEdits = (page: Pick<EventTarget, 'addEventListener'>, forget: () => void) =>
  page.addEventListener(FORGET, forget, { once: true });
