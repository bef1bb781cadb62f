import type { ChatConfig, ChatInit, OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { NotificationPermissionState } from '@velmora/core/web/notification/notification-permission-store';
import type { WebPush } from '@velmora/core/web/push/web-push';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { ChatBackground } from '@velmora/sync/web/chat-background';
import { createContext, useContext } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import type { AiChatSessionWatches } from '../visit/ai-chat-session-watches';

/** Each app that draws the AI chat has one of these for the life of the page, and with it its own chat store. */
export interface AiAgentChatStartup {
  /** Resolves to null once a sign-out has begun. */
  loadConfig(init: ChatInit): Promise<ChatConfig | null>;
  /** Asks the site for the Agents again. */
  loadAgentDirectory(): Promise<OfferedAgent[]>;
  openLocalChatStore(): Promise<LocalChatReader>;
  connectLocalChatStore(): Promise<void>;
  notifications: {
    permission: StoreApi<NotificationPermissionState>;
    bringToFront(): void;
    openAddress(address: string): void;
    alertsHere(): boolean;
    knownAgents: ChatBackground['knownAgents'];
    /** The desktop program has none: it alerts through the computer's own notifications. */
    webPush: WebPush | null;
  };
  sessionWatches: AiChatSessionWatches;
}

export const AiAgentChatStartupContext = createContext<AiAgentChatStartup | null>(null);

export function useAiAgentChatStartup(): AiAgentChatStartup {
  const startup = useContext(AiAgentChatStartupContext);
  if (!startup) throw new Error('This screen must be drawn inside an AiAgentChatStartupContext.');
  return startup;
}
