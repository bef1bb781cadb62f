import type { ChatConfig, ChatInit } from '@velmora/core/conversation/chat-config';

export interface ChatConfigForAppParts {
  start(): Promise<ChatConfig | null>;
  ensureReady(config: ChatConfig): Promise<void>;
  loadConfig(init: ChatInit): Promise<ChatConfig>;
  signOutHasBegun(): boolean;
}

/**
 * Returns the config for a chat app. Returns null if a sign-out has begun, because the local stores are being
 * cleared, and the app would fill them again.
 */
export async function loadChatConfigForApp(
  { start, ensureReady, loadConfig, signOutHasBegun }: ChatConfigForAppParts,
  init: ChatInit,
): Promise<ChatConfig | null> {
  const shared = await start();
  if (signOutHasBegun()) return null;
  const config = shared ? { ...shared, ...init } : await loadConfig(init);
  if (signOutHasBegun()) return null;
  // If the connect or the start of the alerts has failed before, this tries again.
  if (shared) void ensureReady(config);
  return config;
}
