import { notificationPermissionStore } from '@velmora/core/web/notification/notification-permission';
import { configurePageChatBackground } from '@velmora/sync/web/configured-page';
import { createDesktopChat, type DesktopChat, type DesktopChatParts } from './desktop-chat';

/** Prepares the page's chat, which the shell starts later. Called once, before anything is drawn. */
export function configureDesktopChat(parts: DesktopChatParts): Pick<DesktopChat, 'followTheRouter'> {
  const chat = createDesktopChat(parts, (address) => location.assign(address));
  configurePageChatBackground(chat.pageParts);
  notificationPermissionStore.getState().sync();
  return chat;
}
