/*
 * Puts together the sidebar, the main area and the Side Panel, and holds the state that they
 * share. The chat stores come from `usePageAiChat`, and `useAiChatAddress` connects them with the
 * address; the draft is worked out from those stores and the Environment that was just made.
 * Contexts then hand the stores, the id of this computer and the refresh count to the components
 * below, while the draft and the open states are passed as props.
 */
import { useWordsAheadOfChat } from '@velmora/app-shared/address/use-words-ahead-of-chat';
import { useAiChatAddress } from '@velmora/app-shared/ai-agent/address/use-ai-chat-address';
import { AiNotifications } from '@velmora/app-shared/ai-agent/ai-notifications';
import { usePageAiChat } from '@velmora/app-shared/ai-agent/start/use-page-ai-chat';
import { ChatLightbox } from '@velmora/app-shared/conversation/attachments/chat-lightbox';
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { codingConversationPath } from '@velmora/core/coding/coding-address';
import { cn } from '@velmora/core/look/cn';
import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { AiChatContext } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useSidePanelVisible } from '@velmora/hooks/ai-agent/chat/side-panel/use-side-panel-visible';
import { isDraftFor } from '@velmora/hooks/ai-agent/chat/store/conversation-slice';
import { FolderRefreshContext, useFolderRefreshCount } from '@velmora/hooks/coding/folder-refresh';
import { useCallback, useState } from 'react';
import { useLocation } from 'react-router';
import { useStore } from 'zustand';
import { CODING_CHAT_APP } from './coding-chat-app';
import { CodingMain } from './coding-main';
import { ConversationEnvironmentActions } from './environment/conversation-environment';
import { CodingSidePanel } from './side-panel/coding-side-panel';
import { CodingSidebar } from './sidebar/coding-sidebar';
import { useCodingEnvironmentCreate } from './sidebar/use-coding-environment-create';
import { useCodingDraft } from './use-coding-draft';
import { ThisComputerIdContext, useThisComputerId } from './use-this-computer-id';

/** The frame of the app. One visit lasts while this is mounted. */
export function CodingFrame() {
  const { stores, entry } = usePageAiChat({ app: 'coding' });
  const folderRefresh = useFolderRefreshCount();
  // This is a hook although it is called through an object, so it has to run on each render like
  // the others.
  const go = CODING_CHAT_APP.addressing.useGo();
  const environmentCreate = useCodingEnvironmentCreate();
  const thisComputer = useThisComputerId();
  const [mobileOpen, setMobileOpen] = useState(false);
  // One function that stays the same between renders. It closes the mobile sidebar on request, and
  // also after something is picked in it.
  const closeMobile = useCallback(() => setMobileOpen(false), []);
  // Only the id is selected, so other changes to the open conversation do not render the whole
  // frame again through this line. Null means that none is open, as in a draft.
  const openId = useStore(stores.chat, (chat) => chat.activeConversation?.id ?? null);
  const [panelOpen, setPanelOpen] = useSidePanelVisible(openId);
  useAiChatAddress(stores, entry, go);
  // The Environment that was just made is passed along, because its draft can open before its row
  // is synced.
  const draft = useCodingDraft(stores, environmentCreate.made);
  const { pathname } = useLocation();
  const environmentId = draft.draftEnvironment?.id;
  // An address that names a draft is not enough: the store must also have switched to the draft of
  // that same Environment. Without a draft Environment the id is undefined, and the result is
  // false.
  const isDraftThere = useStore(
    stores.chat,
    (chat) => chat.isDraft && environmentId !== undefined && isDraftFor(chat, environmentId),
  );
  // True once the chat has caught up with the address. If the address already names conversation 2
  // while conversation 1 is still open, the path of 1 differs from `pathname` and the value is
  // false. It is also false on the start page, where there is neither a draft nor an open
  // conversation.
  useWordsAheadOfChat(isDraftThere || (openId !== null && pathname === codingConversationPath(openId)));

  return (
    <AiChatContext value={stores}>
      <ThisComputerIdContext value={thisComputer}>
        <ConversationEnvironmentActions>
          <FolderRefreshContext value={folderRefresh}>
            <MainShell
              heading={null}
              storageKey="coding:sidebar"
              defaultWidth={320}
              minWidth={300}
              mobileOpen={mobileOpen}
              onCloseMobile={closeMobile}
              sidebarClass={APP_LIST_BACKGROUND}
              mainClass={cn(APP_MAIN_BACKGROUND, 'relative flex overflow-clip')}
              sidebar={<CodingSidebar environmentCreate={environmentCreate} onPicked={closeMobile} />}
              overlays={
                <>
                  <ChatLightbox chat={stores.chat} />
                  <AiNotifications entry={entry} />
                </>
              }
            >
              <CodingMain
                draft={draft}
                entry={entry}
                onOpenMobileSidebar={() => setMobileOpen(true)}
                sidePanel={{ open: panelOpen, onToggle: () => setPanelOpen(!panelOpen) }}
              />
              <CodingSidePanel open={panelOpen} onClose={() => setPanelOpen(false)} />
            </MainShell>
          </FolderRefreshContext>
        </ConversationEnvironmentActions>
      </ThisComputerIdContext>
    </AiChatContext>
  );
}
