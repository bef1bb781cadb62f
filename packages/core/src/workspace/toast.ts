export type ToastTone = 'info' | 'warning';

/** A short message in the corner of the window. It closes by itself unless it is persistent. */
export interface Toast {
  title: string;
  description?: string;
  /** The default is "info". */
  tone?: ToastTone;
  action?: { label: string; run(): void };
  persistent?: boolean;
  /** True if it has the only copy of lost text. The person is then asked before the window closes. */
  holdsWords?: boolean;
  /** Called if the person closes a persistent toast with ×, or swipes it away. */
  onDismissed?(): void;
}
