import type { Toast } from '../../workspace/toast';

export interface LateOffers {
  show(toast: Toast): unknown;
  /** Opens an address of the program. Asks first if there are unsaved changes. */
  move(to: string): unknown;
}

export const lateOffers: {
  /** Shows a toast for a result that arrived after the person had continued with something else. */
  shell: LateOffers | null;
  /** Counts navigations by a system menu or a notification, whose clicks cause no event on the page. */
  movesFromOutside: number;
} = { shell: null, movesFromOutside: 0 };
