/*
 * Supplies the frame with the parts of the conversation tab: the list, the chat, the side panel
 * and the overlays. All of them share the stores from usePageAiChat, so a pick in the list, a new
 * draft or an address change reaches the chat and the panel through the same state. Heavier parts
 * load later, once a conversation is open, and until then their places stay empty.
 */
import { useAiChatAddress } from '@velmora/app-shared/ai-agent/address/use-ai-chat-address';
import { AiNotifications } from '@velmora/app-shared/ai-agent/ai-notifications';
import { AiChatArea } from '@velmora/app-shared/ai-agent/conversation/ai-chat-area';
import { AwaitingConnection } from '@velmora/app-shared/ai-agent/conversation/awaiting-connection';
import { usePageAiChat } from '@velmora/app-shared/ai-agent/start/use-page-ai-chat';
import { useNewItemRequest } from '@velmora/app-shared/address/use-new-item-request';
import { useWordsAheadOfChat } from '@velmora/app-shared/address/use-words-ahead-of-chat';
import { aiAgentPath } from '@velmora/core/ai-agent/ai-agent-address';
import { browserConversationId } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { useAgentBringsTheWindow } from '@velmora/hooks/ai-agent/built-in-browser/use-agent-brings-the-window';
import { AiChatContext } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useSidePanelVisible } from '@velmora/hooks/ai-agent/chat/side-panel/use-side-panel-visible';
import { useOptionalBuiltInBrowser } from '@velmora/hooks/platform/platform-context';
import { CHAT, openToWrite, startWritingIn } from '@velmora/hooks/shared/open-to-write';
import { useLatePart } from '@velmora/shell/frame/late-part/use-late-part';
import { asksForANewItem } from '@velmora/shell/new-item-request';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { Icon } from '@velmora/ui/button/icon';
import type { ReactNode } from 'react';
import { useLocation } from 'react-router';
import { useStore } from 'zustand';
import type { AiAgentFrameHandle, AiAgentTabView } from '../frame/ai-agent-tab';
import { AiConversationFilters } from './ai-conversation-filters';
import { AiConversationList } from './ai-conversation-list';

/**
 * Kept outside the hook so that useLatePart gets the same function at every render.
 */
const loadLateParts = () => import('./late-parts');

/** The 對話 tab. A visit of the AI chat lasts while this is mounted. */
export function useConversationTab(frame: AiAgentFrameHandle): AiAgentTabView {
  const { stores, entry } = usePageAiChat();
  // Each selector picks a single value, so the tab renders again when that value changes and not
  // at every change in the chat.
  const isAwaiting = useStore(stores.chat, (chat) => chat.awaitingConnection !== null);
  const startDraft = useStore(stores.chat, (chat) => chat.startDraft);
  const openId = useStore(stores.chat, (chat) => chat.activeConversation?.id ?? null);
  const browserId = useStore(stores.chat, browserConversationId);
  const builtInBrowser = useOptionalBuiltInBrowser();
  const [panelOpen, setPanelOpen] = useSidePanelVisible(openId);
  const late = useLatePart(loadLateParts, openId !== null);

  useAgentBringsTheWindow(browserId);
  useAiChatAddress(stores, entry, (id) => frame.goAfterAsking('conversation', id));
  useNewItemRequest(aiAgentPath('conversation'), entry !== null, () => {
    startDraft();
    // The request is handled in an effect, after which React renders the draft.
    queueMicrotask(() => startWritingIn(CHAT));
    return true;
  });

  const { pathname, state } = useLocation();
  // Holds only while the address and the store agree on the conversation. After a link is
  // followed, for example, the address may name the new one while openId is still the old one. A
  // request for a new item is left out too, since a draft is about to replace the open
  // conversation.
  useWordsAheadOfChat(
    entry !== null && pathname === aiAgentPath('conversation', openId) && !asksForANewItem(state),
  );

  const openDraft = () =>
    openToWrite(() => {
      startDraft();
      frame.go('conversation');
      frame.closeMobileSidebar();
    }, CHAT);

  // The frame places each part on its own, so no single provider here could enclose them all. Each
  // part is wrapped separately around the same stores.
  const inChat = (part: ReactNode) => <AiChatContext value={stores}>{part}</AiChatContext>;
  // The chat yields to the panel only if a conversation is open as well, because panelOpen alone
  // may be true without one. The browser menu needs the late parts, a built-in browser and a
  // browserId; its key makes it start afresh when the id changes, so no state carries over to
  // another conversation.
  return {
    listHeader: inChat(<AiConversationFilters />),
    list: inChat(<AiConversationList onPicked={frame.closeMobileSidebar} />),
    createButton: <CreateRoundButton label="開啟 AI 對話" icon={<Icon name="ai" />} onClick={openDraft} />,
    main: inChat(
      isAwaiting ? (
        <AwaitingConnection onOpenMobileSidebar={frame.openMobileSidebar} />
      ) : (
        <AiChatArea
          entry={entry}
          onOpenMobileSidebar={frame.openMobileSidebar}
          yieldsToPanel={openId !== null && panelOpen}
          sidePanel={{ open: panelOpen, onToggle: () => setPanelOpen(!panelOpen) }}
          browserMenu={
            late &&
            builtInBrowser &&
            browserId && (
              <late.BrowserMenu key={browserId} conversationId={browserId} builtInBrowser={builtInBrowser} />
            )
          }
        />
      ),
    ),
    panel: inChat(late && <late.AiSidePanel open={panelOpen} onClose={() => setPanelOpen(false)} />),
    overlays: inChat(
      <>
        {late && <late.BrowserReports />}
        {late && <late.ChatLightbox chat={stores.chat} />}
        <AiNotifications entry={entry} />
      </>,
    ),
  };
}
