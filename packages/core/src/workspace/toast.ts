export type ToastTone = 'info' | 'warning';

/** A short message in the corner of the window. It closes by itself unless it is persistent. */
export interface Toast {
  title: string;
  description?: string;
  /** The default is "info". */
  tone?: ToastTone;
  action?: { label: string; run(): void };
  persistent?: boolean;
}
