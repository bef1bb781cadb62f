/*
 * Swaps `window.Notification` for a recording class, so that a test can read what a page would
 * have shown. Each construction adds one record to the returned array, which therefore fills up
 * after the call has returned. The real class is put back when the test finishes.
 */
import { onTestFinished } from 'vitest';

export interface ShownNotification extends NotificationOptions {
  title: string;
  closed: boolean;
  press(): void;
}

/** Stands in for the computer's notifications during this test. Call it before the page opens. */
export function watchNotifications(permission: NotificationPermission = 'granted'): ShownNotification[] {
  const shown: ShownNotification[] = [];

  class RecordedNotification extends EventTarget {
    static permission = permission;
    /**
     * Asking grants the permission whatever it was before, so a start with 'denied' also ends as
     * 'granted'.
     */
    static requestPermission = async () => (RecordedNotification.permission = 'granted');
    close: () => void;

    constructor(title: string, options: NotificationOptions) {
      super();
      const record = {
        title,
        ...options,
        closed: false,
        press: () => this.dispatchEvent(new Event('click')),
      };
      // This changes the record that is already in `shown`, so the test sees `closed` turn true.
      this.close = () => void (record.closed = true);
      shown.push(record);
    }
  }

  const real = window.Notification;
  Object.assign(window, { Notification: RecordedNotification });
  onTestFinished(() => void Object.assign(window, { Notification: real }));
  return shown;
}
