/*
 * Chooses, from the user agent, the instructions for a person whose browser blocks notifications.
 * Android has steps for both the Chrome app and the site, iOS gets only an explanation, and
 * everything else gets the steps for the address bar. On Android, a page without a secure context
 * gets an error instead of steps, because browsers offer notifications only in a secure context.
 */
import { browserNotificationEnvironment } from '@velmora/core/web/notification/notification-environment';
import { StatusText } from '@velmora/ui/form/status-text';

const STEPS_CLASS = 'list-decimal space-y-1.5 pl-5';
const KEY_CLASS = 'rounded-sm border border-line bg-surface px-1.5 font-sans';

/** Explains how to allow notifications again on the current device. */
export function BlockedSteps({ userAgent = navigator.userAgent }: { userAgent?: string }) {
  // Android is tested first, so a user agent that names both, such as "android; iPad", gets the
  // Android steps.
  if (/android/i.test(userAgent))
    return <AndroidSteps secure={browserNotificationEnvironment().isSecureContext()} />;
  if (/iphone|ipad|ipod/i.test(userAgent)) {
    return (
      <div className="space-y-1">
        <p>iOS Safari 不支援網頁推播通知。</p>
        <p className="text-muted">建議使用 Android 或電腦版瀏覽器來接收通知。</p>
      </div>
    );
  }
  // This is the fallback: a user agent that matches neither test ends up here, whatever the
  // browser is.
  return (
    <ol className={STEPS_CLASS}>
      <li>
        點擊網址列左邊的 <kbd className={KEY_CLASS}>🔒</kbd> 圖示
      </li>
      <li>找到「通知」並改為「允許」</li>
      <li>重新整理頁面</li>
    </ol>
  );
}

/**
 * Takes `secure` as a prop and does not ask the browser itself, so both outcomes can be drawn on
 * any page.
 */
export function AndroidSteps({ secure }: { secure: boolean }) {
  if (!secure) {
    return (
      <StatusText tone="error" className="rounded-md bg-danger-wash px-3 py-2">
        此網站未使用 HTTPS，無法啟用通知功能。
      </StatusText>
    );
  }
  return (
    <div className="space-y-2">
      <h3 className="font-semibold">步驟一：確認 Chrome 可以發送通知</h3>
      <ol className={STEPS_CLASS}>
        <li>開啟手機「設定」</li>
        <li>點擊「應用程式」→「Chrome」</li>
        <li>點擊「通知」，確認已開啟</li>
      </ol>
      <h3 className="pt-2 font-semibold">步驟二：允許此網站的通知</h3>
      <ol className={STEPS_CLASS}>
        <li>
          在 Chrome 點擊右上角 <kbd className={KEY_CLASS}>⋮</kbd>
        </li>
        <li>點擊「設定」→「網站設定」→「通知」</li>
        <li>如果此網站在「已封鎖」，點擊並改為「允許」</li>
      </ol>
      <p className="pt-2 text-xs text-muted">設定完成後請重新整理頁面</p>
    </div>
  );
}
