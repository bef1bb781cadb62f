import type { Toast } from './toast';

/** A toast that is shown instead of acting at once, if the person has continued with something else. */
export interface LateResultOffer {
  /** The text of the toast, which says what is ready. */
  title: string;
  /** The label of the button. The default is 「開啟」. */
  label?: string;
  /** The address that the button opens, after a question if there are unsaved changes. Without it, `act` is run. */
  to?: string;
}

/** The shell sets the handler when it starts. */
export const lateResults: {
  handler: { showToast(toast: Toast): unknown; openAddress(to: string): unknown } | null;
} = { handler: null };

/** Shows a toast for a result whose screen no longer exists, so that nobody can be waiting for it. */
export function offerLateResult(act: () => unknown, { title, label = '開啟', to }: LateResultOffer): void {
  const run = to === undefined ? () => void act() : () => void lateResults.handler?.openAddress(to);
  lateResults.handler?.showToast({ title, action: { label, run } });
}
