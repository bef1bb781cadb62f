/*
 * Decides whether this window may show a system notification, creates it, and ties it to a click
 * and a timer. Permission and window state are read at each call, so a change applies from the
 * next alert on. A refusal and a failing constructor both give null, so callers need no error
 * handling.
 */
import type { StoreApi } from 'zustand/vanilla';
import { systemTimers, type Timers } from '../../time/timers';
import { recordOtherAction } from '../press/at-press';
import type { NotificationEnvironment } from './notification-environment';

export const NOTIFICATION_CLOSE_MS = 5000;

export type AlertEnvironment = Pick<NotificationEnvironment, 'hasNotificationApi' | 'bringToFront'> &
  Partial<Pick<NotificationEnvironment, 'alertsHere'>>;

export type AlertPermission = Pick<StoreApi<{ permissionGranted: boolean }>, 'getState'>;

export interface AlertOptions {
  title: string;
  body: string;
  icon?: string;
  tag: string;
  onClick?: () => void;
}

/** Shows a system notification. Returns null if this window may not show any. Never asks for permission. */
export function showBrowserNotification(
  environment: AlertEnvironment,
  permission: AlertPermission,
  { title, body, icon, tag, onClick }: AlertOptions,
  timers: Pick<Timers, 'after'> = systemTimers,
): Notification | null {
  if (!environment.hasNotificationApi() || !permission.getState().permissionGranted) return null;
  // Only an explicit false blocks the alert. An environment without `alertsHere` gives undefined
  // here and goes on.
  if (environment.alertsHere?.() === false) return null;

  let notification: Notification;
  try {
    notification = new Notification(title, {
      body,
      icon: icon || '/favicon.ico',
      tag,
      requireInteraction: false,
    });
  } catch {
    // Some browsers on phones allow notifications only from a service worker.
    return null;
  }

  if (onClick) {
    notification.addEventListener('click', () => {
      environment.bringToFront();
      // Comes before `onClick`, so that results still waiting for an earlier press no longer count
      // as awaited when the message opens.
      recordOtherAction();
      onClick();
      notification.close();
    });
  }
  timers.after(NOTIFICATION_CLOSE_MS, () => notification.close());
  return notification;
}
