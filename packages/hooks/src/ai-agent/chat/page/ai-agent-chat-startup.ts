import type { ChatConfig, ChatInit, OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { NotificationPermissionState } from '@velmora/core/web/notification/notification-permission-store';
import type { WebPush } from '@velmora/core/web/push/web-push';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { ChatBackground } from '@velmora/sync/web/chat-background';
import { createContext } from 'react';
import type { StoreApi } from 'zustand/vanilla';
import type { AiChatSessionWatches } from '../visit/ai-chat-session-watches';
import { useRequiredContext } from '../../../shared/use-required-context';

/**
 * Each app with an AI chat creates this once for the page. It identifies the app's chat store, which `usePageAiChat`
 * keeps.
 */
export interface AiAgentChatStartup {
  knownConfig: ChatBackground['knownConfig'];
  /** Resolves to null if the person is signing out. */
  loadConfig(init: ChatInit): Promise<ChatConfig | null>;
  /** Reads the Agents from the site again. */
  loadAgentDirectory(): Promise<OfferedAgent[]>;
  openLocalChatStore(): Promise<LocalChatReader>;
  connectLocalChatStore(): Promise<void>;
  notifications: {
    permission: StoreApi<NotificationPermissionState>;
    bringToFront(): void;
    openAddress(address: string): void;
    alertsHere(): boolean;
    knownAgents: ChatBackground['knownAgents'];
    /** Null in the desktop program, which uses the notifications of the computer. */
    webPush: WebPush | null;
  };
  sessionWatches: AiChatSessionWatches;
}

export const AiAgentChatStartupContext = createContext<AiAgentChatStartup | null>(null);

export const useAiAgentChatStartup = (): AiAgentChatStartup =>
  useRequiredContext(AiAgentChatStartupContext, 'AiAgentChatStartupContext');
