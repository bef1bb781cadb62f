/*
 * Turns the address into the page to draw and starts the chat around it. A page address is
 * remembered and drawn, a redirect address navigates on while the remembered page stays, and an
 * address of neither kind draws nothing. Below that, ChatAppStart supplies the config and the
 * local store, which reach the frame through a context.
 */
import { ChatAppStart } from '@velmora/app-shared/conversation/start/chat-app-start';
import {
  readConversationAddress,
  type ConversationPage,
} from '@velmora/core/conversation/address/conversation-address';
import type { ChatConfig } from '@velmora/core/conversation/chat-config';
import { useConversationChatStartup } from '@velmora/hooks/conversation/chat/conversation-chat-startup';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { useMemo, useState } from 'react';
import { Navigate, useLocation } from 'react-router';
import { bareRedirectTarget } from './address/bare-redirect-target';
import { ConversationAppContext } from './frame/conversation-app-context';
import { ConversationFrame } from './frame/conversation-frame';

/** The 對話 app: chats between colleagues, and with customers. The address alone decides what is shown. */
export default function ConversationApp() {
  const { pathname, search, hash } = useLocation();
  const startup = useConversationChatStartup();
  // Only the path decides; the query and the hash are carried over unchanged when redirecting.
  const address = readConversationAddress(pathname);

  // The last page stays mounted during a redirect, so that the visit's stores are not created again.
  const [drawn, setDrawn] = useState<{ pathname: string; page: ConversationPage } | null>(null);
  // Sets state during the render, which React allows as long as it settles. After the set, the
  // stored path equals the current one, so the condition is false on the next pass. A redirect
  // address leaves the last page in place.
  if (address.kind === 'page' && pathname !== drawn?.pathname) setDrawn({ pathname, page: address.page });

  // Must stay below the hooks, which have to run in the same order on every render.
  if (address.kind === 'none') return null;
  return (
    <>
      {address.kind === 'redirect' && (
        <Navigate replace to={bareRedirectTarget(address, drawn !== null, startup) + search + hash} />
      )}
      {drawn && <ConversationStart page={drawn.page} />}
    </>
  );
}

function ConversationStart({ page }: { page: ConversationPage }) {
  const startup = useConversationChatStartup();

  return (
    <ChatAppStart
      readConfig={startup.loadConfig}
      openLocalChatStore={startup.openLocalChatStore}
      connectLocalChatStore={startup.connectLocalChatStore}
      readFailedLog="Failed to initialize chat app:"
      connectFailedLog="[chat-app] PowerSync background connect failed:"
    >
      {(config, localChatStore) => (
        <ConversationChat config={config} localChatStore={localChatStore} page={page} />
      )}
    </ChatAppStart>
  );
}

interface ConversationChatProps {
  config: ChatConfig;
  /**
   * May be null, and is passed on to the context as it is.
   */
  localChatStore: LocalChatReader | null;
  page: ConversationPage;
}

function ConversationChat({ config, localChatStore, page }: ConversationChatProps) {
  // Keeps the context value the same object while config and store are unchanged, so a new page
  // alone does not render the context's readers again.
  const app = useMemo(() => ({ config, localChatStore }), [config, localChatStore]);
  return (
    <ConversationAppContext value={app}>
      <ConversationFrame page={page} />
    </ConversationAppContext>
  );
}
