import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import { logError } from '@velmora/core/http/log-error';
import { chatDisplaySettingsStore } from '@velmora/core/web/chat-display-settings-store';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useFollowedPlaces } from '../send-box/use-lost-place-offer';
import './chat-app-start.css';
import { ChatConfigLoading, ChatConfigOffline } from './chat-config-screens';

export interface ChatAppStartProps {
  /** The config, if the page has read it before. The app is then drawn at once. */
  knownConfig?(): ChatConfig | null;
  /** Resolves to null if the person is signing out, because the page is then left. */
  readConfig(): Promise<ChatConfig | null>;
  openLocalChatStore(): Promise<LocalChatReader>;
  connectLocalChatStore(): Promise<void>;
  readFailedLog: string;
  connectFailedLog: string;
  /** `localChatStore` is null until the local database is open. */
  children(config: ChatConfig, localChatStore: LocalChatReader | null): ReactNode;
}

/** Shows a chat app as soon as its config is read, and opens the local database meanwhile. */
export function ChatAppStart(props: ChatAppStartProps) {
  const [config, setConfig] = useState<ChatConfig | 'failed' | null>(props.knownConfig ?? null);
  const [localChatStore, setLocalChatStore] = useState<LocalChatReader | null>(null);
  const hasBegun = useRef(false);

  async function start() {
    let read: ChatConfig | null;
    try {
      read = await props.readConfig();
    } catch (error) {
      logError(props.readFailedLog, error);
      return setConfig('failed');
    }
    if (!read) return;
    setConfig((known) => known ?? read);

    // If this fails, `createChatBackground` has already logged the reason.
    const opened = await props.openLocalChatStore().catch(() => null);
    if (!opened) return;
    setLocalChatStore(opened);
    await props.connectLocalChatStore().catch((error: unknown) => logError(props.connectFailedLog, error));
  }

  useFollowedPlaces(localChatStore, config && config !== 'failed' ? config.currentUserId : undefined);

  const retry = () => {
    setConfig(null);
    void start();
  };

  const startOnce = useEffectEvent(() => {
    if (!hasBegun.current) void start();
    hasBegun.current = true;
  });

  useEffect(() => {
    startOnce();
    chatDisplaySettingsStore.getState().applyFontSize();
    document.body.setAttribute('data-conversation-route', '');
    return () => document.body.removeAttribute('data-conversation-route');
  }, []);

  return (
    <div className="h-full">
      {config === null && <ChatConfigLoading />}
      {config === 'failed' && <ChatConfigOffline onRetry={retry} />}
      {config !== null && config !== 'failed' && props.children(config, localChatStore)}
    </div>
  );
}
