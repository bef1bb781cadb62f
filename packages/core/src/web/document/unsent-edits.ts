// Events, so that the sign-out and the device clearing need not load the code of the live bodies.
const FORGET = 'velmora:forget-unsent-edits';

/** Raised before a sign-out. Whoever holds an edit that the site lacks prevents its default. */
export const UNSENT_EDITS_CHECK = 'velmora:check-unsent-edits';

export const SIGN_OUT_WITH_UNSENT_EDITS = '有些修改還沒存起來，登出之後就會消失。仍要登出嗎？';

export const holdsUnsentEdits = (page: EventTarget) =>
  !page.dispatchEvent(new Event(UNSENT_EDITS_CHECK, { cancelable: true }));

/** Has the window give up every edit that it still tries to send, and stop holding its unload for them. */
export const forgetUnsentEdits = (page: EventTarget) => void page.dispatchEvent(new Event(FORGET));

export const onForgetUnsentEdits = (page: Pick<EventTarget, 'addEventListener'>, forget: () => void) =>
  page.addEventListener(FORGET, forget, { once: true });
