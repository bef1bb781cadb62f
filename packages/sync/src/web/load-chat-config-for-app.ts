import type { ChatConfig, ChatInit } from '@velmora/core/conversation/chat-config';

export interface ChatConfigForAppParts {
  start(): Promise<ChatConfig | null>;
  ensureReady(config: ChatConfig): Promise<void>;
  loadConfig(init: ChatInit): Promise<ChatConfig>;
  signOutHasBegun(): boolean;
}

/**
 * The config that a chat app opens with. Once the sign-out has begun there is none: the local stores are
 * being emptied, and an app that opened would fill them again.
 */
export async function loadChatConfigForApp(
  { start, ensureReady, loadConfig, signOutHasBegun }: ChatConfigForAppParts,
  init: ChatInit,
): Promise<ChatConfig | null> {
  const shared = await start();
  if (signOutHasBegun()) return null;
  const config = shared ? { ...shared, ...init } : await loadConfig(init);
  if (signOutHasBegun()) return null;
  // If the connect or the start of the alerts has failed before, this tries it again.
  if (shared) void ensureReady(config);
  return config;
}
