export type ToastTone = 'info' | 'warning';

/** A short message in the corner of the window, which closes itself unless it is persistent. */
export interface Toast {
  title: string;
  description?: string;
  /** "info" when not given. */
  tone?: ToastTone;
  action?: { label: string; run(): void };
  persistent?: boolean;
}
