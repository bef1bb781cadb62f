/*
 * Shows the browser's state for push notifications and lets the person turn them on. One
 * diagnostics object feeds both state lines, the enable button and the details, and each read
 * replaces it whole. A read happens on mount, after enabling has succeeded and when the person
 * refreshes. Nothing here listens for changes, so a permission changed in the browser's settings
 * shows after the next read.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { enableWebPush, readWebPushDiagnostics } from '@velmora/core/web/push/page-web-push';
import { UNREAD_PUSH_DIAGNOSTICS, type PushDiagnostics } from '@velmora/core/web/push/push-diagnostics';
import {
  offersEnableNotifications,
  PERMISSION_ROW_LABEL,
  pushPermissionLine,
  pushSubscriptionLine,
  SUBSCRIPTION_ROW_LABEL,
  type PushStateLine,
} from '@velmora/core/web/push/push-words';
import { useConversationChatStartup } from '@velmora/hooks/conversation/chat/conversation-chat-startup';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { Button } from '@velmora/ui/button/button';
import { useCallback, useEffect, useState } from 'react';

const TONE_CLASS = {
  on: 'text-success-ink',
  off: 'text-danger-ink',
  unset: 'text-warning-ink',
  none: undefined,
};

export function WebPushBlock() {
  const http = useHttpClient();
  const { permission } = useConversationChatStartup().notifications;
  // The unread constant gives the rows something to show until the first read has answered.
  const [diagnostics, setDiagnostics] = useState(UNREAD_PUSH_DIAGNOSTICS);
  const [showsDetails, setShowsDetails] = useState(false);

  // The empty dependency list keeps this the same function. If it were new on each render, the
  // effect below would read again after every result and never come to rest. The `void` keeps the
  // promise from being returned to the effect, which accepts nothing but a cleanup function.
  const read = useCallback(() => void readWebPushDiagnostics().then(setDiagnostics), []);
  useEffect(read, [read]);

  // Any value of pushSubscription other than 'subscribed' counts as not subscribed: 'no SW' gives
  // 未訂閱 in the row above, while the details show 'no SW' itself.
  return (
    <div className="max-w-sm space-y-2">
      <dl className="space-y-1.5 rounded-md border border-line p-3">
        <StateLine label={PERMISSION_ROW_LABEL} {...pushPermissionLine(diagnostics.permissionState)} />
        <StateLine
          label={SUBSCRIPTION_ROW_LABEL}
          {...pushSubscriptionLine(diagnostics.pushSubscription === 'subscribed')}
        />
      </dl>
      {offersEnableNotifications(diagnostics.permissionState) && (
        <Button className="w-full" onClick={() => void enableWebPush(http, permission).then(read)}>
          <ConversationIcon name="bell" />
          開啟通知
        </Button>
      )}
      <Button
        variant="muted-link"
        className="text-xs"
        aria-expanded={showsDetails}
        onClick={() => setShowsDetails(!showsDetails)}
      >
        調試資訊
      </Button>
      {showsDetails && <Details diagnostics={diagnostics} onRefresh={read} />}
    </div>
  );
}

function StateLine({ label, words, tone }: PushStateLine & { label: string }) {
  return (
    <div className="flex justify-between gap-3">
      <dt className="text-muted">{label}</dt>
      <dd className={TONE_CLASS[tone]}>{words}</dd>
    </div>
  );
}

function Details({ diagnostics, onRefresh }: { diagnostics: PushDiagnostics; onRefresh: () => void }) {
  const mark = (holds: boolean) => (holds ? '✓' : '✗');
  return (
    <div className="space-y-1 rounded-md bg-surface p-3 font-mono text-xs">
      <p>HTTPS: {mark(diagnostics.isSecure)}</p>
      <p>Notification API: {mark(diagnostics.hasNotification)}</p>
      <p>PushManager: {mark(diagnostics.hasPushManager)}</p>
      <p>ServiceWorker: {mark(diagnostics.hasServiceWorker)}</p>
      <p>SW Registration: {diagnostics.swRegistration}</p>
      <p>Push Subscription: {diagnostics.pushSubscription}</p>
      <Button variant="link" className="font-sans text-xs" onClick={() => onRefresh()}>
        重新整理
      </Button>
    </div>
  );
}
