import type { Toast } from '../../workspace/toast';

/** Offers the person a result that arrived after they had continued with something else. */
export interface LateResultHandler {
  showToast(toast: Toast): unknown;
  /** Opens an address of the program. Asks first if there are unsaved changes. */
  openAddress(to: string): unknown;
}

export const lateResults: {
  /** Set by the shell when it starts. */
  handler: LateResultHandler | null;
  /** Counts navigations by a system menu or a notification, whose clicks cause no event on the page. */
  outsideNavigations: number;
} = { handler: null, outsideNavigations: 0 };
