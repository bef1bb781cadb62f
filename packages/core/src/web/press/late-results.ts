import type { Toast } from '../../workspace/toast';

/** Offers the person a result that arrived after they had continued with something else. */
export interface LateResultHandler {
  showToast(toast: Toast): unknown;
  /** Opens an address of the program. Asks first if there are unsaved changes. */
  openAddress(to: string): unknown;
}

/** The handler is set by the shell when it starts. */
export const lateResults: { handler: LateResultHandler | null } = { handler: null };
