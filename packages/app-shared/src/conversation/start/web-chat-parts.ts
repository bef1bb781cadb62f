/*
 * Builds the parts that a chat needs from the browser, out of the page's config and services. The
 * picture reader is created first, because the message alerts take their picture addresses from
 * it. Both are made once per call and live as long as the returned functions that use them.
 */
import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import type { HttpClient } from '@velmora/core/http/http-client';
import { createMediaFileReader } from '@velmora/core/media-file/media-file-reader';
import type { SitePages } from '@velmora/core/platform/platform-interfaces';
import { createMessageNotifications } from '@velmora/core/web/notification/message-notification';
import { browserNotificationEnvironment } from '@velmora/core/web/notification/notification-environment';
import type { NotificationPermissionState } from '@velmora/core/web/notification/notification-permission-store';
import { createWebConnectivity } from '@velmora/core/web/platform/web-connectivity';
import type { ChatParts } from '@velmora/hooks/chat/chat-parts';
import type { ChatBackground } from '@velmora/sync/web/chat-background';
import type { StoreApi } from 'zustand/vanilla';

export interface WebChatOptions {
  config: ChatConfig;
  http: HttpClient;
  permission: StoreApi<NotificationPermissionState>;
  sitePages: SitePages;
  bringToFront(): void;
  alertsHere(): boolean;
  knownAgents: ChatBackground['knownAgents'];
}

export function createWebChatParts(options: WebChatOptions): ChatParts {
  const { config, http, permission, sitePages, bringToFront, alertsHere, knownAgents } = options;
  const pictures = createMediaFileReader({
    http: () => http,
    // Wrapped, because the browser's `fetch` throws if it is called as a method of another object.
    fetch: (input, init) => fetch(input, init),
    origin: sitePages.origin(),
    pageOrigin: location.origin,
  });
  const alerts = createMessageNotifications({
    environment: browserNotificationEnvironment(bringToFront, alertsHere),
    permission,
    // Asked again at each call, so agents that become known later are found too.
    agents: () => knownAgents().agents,
    pictureAddress: pictures.objectUrl,
  });

  // The user is copied from the config here, so a later change to the config does not reach these
  // parts.
  return {
    http,
    currentUser: {
      id: config.currentUserId ?? '',
      name: config.currentUserName ?? '',
      avatarUrl: config.currentUserAvatarUrl ?? null,
    },
    connectivity: createWebConnectivity(),
    // `randomUUID` must be called on `crypto`, so it cannot be passed on as a bare function.
    newMessageId: () => crypto.randomUUID(),
    filePreviews: { revoke: (url) => URL.revokeObjectURL(url) },
    visibility: { isVisible: () => document.visibilityState !== 'hidden' },
    showMessageAlert: (message, open) => void alerts.send(message, open),
  };
}
