/** What the browser supports and allows for system notifications. Read again at each call. */
export interface NotificationEnvironment {
  hasNotificationApi(): boolean;
  permission(): NotificationPermission;
  isSecureContext(): boolean;
  requestPermission(): Promise<NotificationPermission>;
  hasPushManager(): boolean;
  hasServiceWorker(): boolean;
  hostname(): string;
  /** Brings the window to the front. */
  bringToFront(): void;
  /** Whether this page may show notifications. */
  alertsHere(): boolean;
}

export function browserNotificationEnvironment(
  bringToFront = () => window.focus(),
  alertsHere = () => true,
): NotificationEnvironment {
  return {
    hasNotificationApi: () => 'Notification' in window,
    permission: () => Notification.permission,
    isSecureContext: () => window.isSecureContext || location.protocol === 'https:',
    requestPermission: () => Notification.requestPermission(),
    hasPushManager: () => 'PushManager' in window,
    hasServiceWorker: () => 'serviceWorker' in navigator,
    hostname: () => location.hostname,
    bringToFront,
    alertsHere,
  };
}

export function isSupported(environment: Pick<NotificationEnvironment, 'hasNotificationApi'>): boolean {
  return environment.hasNotificationApi();
}

/** Read from the browser and not from a store, because the person may have changed it in the browser's settings. */
export function currentPermission(
  environment: Pick<NotificationEnvironment, 'hasNotificationApi' | 'permission'>,
): NotificationPermission {
  return isSupported(environment) ? environment.permission() : 'denied';
}
