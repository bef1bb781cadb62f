/*
 * Offers to turn on browser notifications, or explains how to unblock them. It keeps no state: the
 * caller passes the permission in, hears about both choices, and must stop rendering the dialog to
 * close it.
 */
import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConversationIcon } from '../conversation-icon';
import { BlockedSteps } from './blocked-steps';

export interface NotificationPermissionModalProps {
  /**
   * Only "denied" replaces the button with steps, because a browser does not ask again once the
   * person has refused. "granted" would still draw the button, so the caller leaves the dialog out
   * then.
   */
  permissionState: NotificationPermission;
  onClose: () => void;
  onRequestPermission: () => void;
}

export function NotificationPermissionModal({
  permissionState,
  onClose,
  onRequestPermission,
}: NotificationPermissionModalProps) {
  return (
    <ModalShell
      title="開啟瀏覽器通知"
      widthClass="max-w-sm"
      bodyClass="space-y-4 p-4"
      closesOnBackdrop
      onClose={onClose}
      footer={
        <Button variant="outline" className="w-full" onClick={() => onClose()}>
          稍後再說
        </Button>
      }
    >
      <p className="text-muted">開啟瀏覽器通知，讓你不錯過任何重要訊息。</p>
      {permissionState === 'denied' ? (
        <>
          <StatusText tone="warning" className="rounded-md bg-warning-wash px-3 py-2">
            通知權限已被封鎖，請手動開啟：
          </StatusText>
          <BlockedSteps />
        </>
      ) : (
        <Button variant="primary" className="w-full" onClick={() => onRequestPermission()}>
          <ConversationIcon name="bell" size="4" />
          允許通知
        </Button>
      )}
    </ModalShell>
  );
}
