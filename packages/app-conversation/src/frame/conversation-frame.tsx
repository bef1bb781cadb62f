/*
 * Lays out the app: sidebar, messages, thread, customer panel, and the dialogs above them. The
 * stores of the visit come from usePageConversationChat and reach the parts through a context,
 * while the frame itself keeps only what belongs to the layout, such as which dialog or panel is
 * wanted. It selects small values from the stores, so that it renders only when one of these
 * changes. It also starts new internal chats and offers another try when one could not be created.
 */
import { useWordsAheadOfChat } from '@velmora/app-shared/address/use-words-ahead-of-chat';
import { ChatLightbox } from '@velmora/app-shared/conversation/attachments/chat-lightbox';
import { useGiveUpBox } from '@velmora/app-shared/conversation/send-box/use-give-up-box';
import { useMarkReadOnReturn } from '@velmora/app-shared/conversation/start/use-mark-read-on-return';
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import {
  type ConversationPage,
  conversationPath,
} from '@velmora/core/conversation/address/conversation-address';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { atPress } from '@velmora/core/web/press/at-press';
import { useConversationChatStartup } from '@velmora/hooks/conversation/chat/conversation-chat-startup';
import { useCustomerProfileWarning } from '@velmora/hooks/conversation/customer/external-profile-warning';
import {
  createInternalConversation,
  type NewInternalChat,
} from '@velmora/hooks/conversation/flows/create-internal-conversation';
import { ConversationChatContext } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { CHAT, openToWrite } from '@velmora/hooks/shared/open-to-write';
import { useMayLeave } from '@velmora/hooks/shared/use-may-leave';
import { usePersistedFlag } from '@velmora/hooks/shared/use-persisted-flag';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { useCallback, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useConversationAddress } from '../address/use-conversation-address';
import { CreateConversationModal } from '../channel/create-conversation-modal';
import { CustomerPanel } from '../customer/customer-panel';
import { ConversationMainArea } from '../main-area/conversation-main-area';
import { ConversationSidebar } from '../sidebar/conversation-sidebar';
import { ThreadPanel } from '../thread/thread-panel';
import { ConversationNotifications } from './conversation-notifications';
import { usePageConversationChat } from './use-page-conversation-chat';

/** From this width on, a panel is beside the messages and does not replace them. */
const WIDE_SCREEN_PX = 1024;

/** The layout of the app, which passes the visit's stores to its parts. A new message does not render it again. */
export function ConversationFrame({ page }: { page: ConversationPage }) {
  const { stores, entry } = usePageConversationChat(page.conversationId);
  const { parts, chat, list, managerUsers, thread } = stores;
  const { showTab } = useConversationAddress(stores, entry, page);
  // The entry is null until the first conversation of the visit was opened or not found. Marking
  // as read and the web push notices are told of this by the flag.
  const ready = entry !== null;
  // Only the id is selected. A change of the conversation's title or last message leaves it equal
  // and does not render the frame.
  const openId = useStore(chat, (state) => state.activeConversation?.id);
  // The address can name another conversation than the one that is open. This is true only while
  // both agree.
  useWordsAheadOfChat(openId !== undefined && openId === page.conversationId);

  // Without workspace services there is no toast, and the calls below then do nothing.
  const toast = useWorkspaceServices()?.toast;
  const giveUpBox = useGiveUpBox();
  const mayLeave = useMayLeave(false);
  const { openAddress } = useConversationChatStartup().notifications;

  const [mobileOpen, setMobileOpen] = useState(false);
  const [creating, setCreating] = useState(false);
  // The default depends on the width: a window of 1024 px starts with the panel, one of 1023 px
  // without it.
  const [wantsCustomerPanel, setWantsCustomerPanel] = usePersistedFlag(
    'chat:customerPanelVisible',
    () => window.innerWidth >= WIDE_SCREEN_PX,
  );
  const isThreadOpen = useStore(thread, (state) => state.open);
  const isCustomerOpen = useStore(chat, (state) => state.activeConversation?.type === 'external');
  // The wish is kept apart from what is shown. In an internal conversation the panel is gone, but
  // the wish stays, and the next customer brings the panel back.
  const showCustomerPanel = wantsCustomerPanel && isCustomerOpen;

  // The people who can be managers are needed for customers only, so they are not loaded before
  // the external tab is shown.
  useEffect(() => {
    if (page.tab === 'external') void managerUsers.getState().ensureLoaded();
  }, [page.tab, managerUsers]);
  useCustomerProfileWarning(list);
  useMarkReadOnReturn(ready, chat.getState().markOpenConversationRead);
  // A new chat takes the place of the dialog, also one that is tried again from the notice of an earlier visit.
  useEffect(
    () => chat.subscribe(({ newChat }, before) => newChat && !before.newChat && setCreating(false)),
    [chat],
  );

  // Every row of the sidebar gets this function, so a new one would render all of them again.
  const select = useCallback(
    (conversation: Conversation) => {
      openToWrite(() => {
        // The selection is not awaited, so on a small screen the sidebar closes at once and not
        // after the messages have loaded.
        void chat.getState().selectConversation(conversation);
        setMobileOpen(false);
      }, CHAT);
    },
    [chat],
  );

  // Starts a new internal chat. The callback passed to createInternalConversation shows a notice
  // with a button for another try. The button leads through askThenRun to run, or back to the
  // notice if the user does not want to leave the open page.
  function create(newChat: NewInternalChat): void {
    if (page.tab !== 'internal') showTab('internal');
    setMobileOpen(false);
    createInternalConversation(parts, chat, newChat, (words, tryAgain, box) => {
      function run(): void {
        // The press is taken before the retry starts, because its answer can come much later. It
        // then tells whether the user is still waiting for this chat.
        const press = atPress();
        const openFromElsewhere = ({ id }: Conversation) => {
          // isAway is read when the chat has been created, not when the retry began, since the
          // user may have left or returned in between. Inside the app nothing has to be opened
          // here.
          const to = conversationPath('internal', id);
          if (chat.getState().isAway)
            press.ifStillWaiting(() => openAddress(to), { title: `已建立對話「${newChat.shownTitle}」`, to });
        };
        // The progress is shown only to a user who is in another app. It is persistent, so it
        // stays until the finally below hides it, after a success or a failure. Without a toast,
        // finally gets undefined and does nothing.
        const hideProgress = chat.getState().isAway
          ? toast?.show({ title: `正在建立對話「${newChat.shownTitle}」…`, persistent: true })
          : undefined;
        // A failure has a toast of its own.
        void tryAgain()
          .then(openFromElsewhere, () => {})
          .finally(hideProgress);
      }
      /** In this app, the new chat takes the place of the open one at once, and of any dialog that is open there. */
      async function askThenRun(): Promise<void> {
        // From another app, the retry replaces nothing on the screen, so there is no question. If
        // the answer to the question is no, the notice is shown again and the retry stays on
        // offer.
        if (chat.getState().isAway || (await mayLeave(conversationPath('internal')))) run();
        else offer();
      }
      const offer = () =>
        toast?.show({
          title: `「${newChat.shownTitle}」${words}`,
          description: '再試一次會帶回在裡面寫好的訊息。關閉這則通知，就會放棄它們。',
          tone: 'warning',
          action: { label: '再試一次', run: () => void askThenRun() },
          persistent: true,
          holdsWords: true,
          // Dismissing the notice gives up the box, as its description tells the user.
          onDismissed: () => giveUpBox(box),
        });
      // The retry is not started by itself: the notice comes first, and the user decides.
      offer();
    });
  }

  // CustomerPanel and ConversationNotifications take their stores from this context, so the whole
  // shell, with its sidebar and overlays, has to be inside it.
  return (
    <ConversationChatContext value={stores}>
      <MainShell
        heading="對話"
        storageKey="chat:sidebar"
        defaultWidth={320}
        minWidth={300}
        mobileOpen={mobileOpen}
        onCloseMobile={() => setMobileOpen(false)}
        sidebarClass={APP_LIST_BACKGROUND}
        mainClass={`flex overflow-hidden ${APP_MAIN_BACKGROUND}`}
        sidebar={
          <ConversationSidebar
            page={page}
            onSelect={select}
            onPickTab={showTab}
            onCreateInternalConversation={() => setCreating(true)}
          />
        }
        overlays={
          <>
            {creating && <CreateConversationModal onCreate={create} onClose={() => setCreating(false)} />}
            <ChatLightbox chat={chat} />
            <ConversationNotifications ready={ready} tab={page.tab} />
          </>
        }
      >
        <ConversationMainArea
          panelBesideOpen={isThreadOpen || showCustomerPanel}
          showCustomerPanel={showCustomerPanel}
          onToggleCustomerPanel={() => setWantsCustomerPanel(!wantsCustomerPanel)}
          onOpenMobileSidebar={() => setMobileOpen(true)}
          onCreateInternalConversation={() => setCreating(true)}
        />
        <ThreadPanel />
        {showCustomerPanel && <CustomerPanel onClose={() => setWantsCustomerPanel(false)} />}
      </MainShell>
    </ConversationChatContext>
  );
}
