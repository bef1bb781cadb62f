import type { AddressWriter } from '@velmora/app-shared/address/address-writer';
import {
  conversationPageAt,
  conversationPath,
  isConversationTab,
  type ConversationPage,
  type ConversationTab,
} from '@velmora/core/conversation/address/conversation-address';
import {
  followAddressedConversation,
  type ConversationEntry,
} from '@velmora/hooks/conversation/flows/open-addressed-conversation';
import type { ConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';

export interface AddressFollower {
  /** Must be called after each change of the address. */
  addressMoved: () => void;
  /**
   * Must be called once the visit's first conversation was opened or not found. Returns the function that stops
   * following.
   */
  start(entry: ConversationEntry): () => void;
  showTab: (tab: ConversationTab) => void;
}

/**
 * Keeps the address and the open conversation in step.
 *
 *     a row, an alert, a tab  ->  chat store  ->  write()   ->  address
 *     Back, Forward, a link   ->  address     ->  follow()  ->  chat store
 *
 * This does not repeat endlessly, because an address that was written here is not followed.
 */
export function createAddressFollower(
  { parts, chat, list }: Pick<ConversationChatStores, 'parts' | 'chat' | 'list'>,
  writer: AddressWriter,
  mounted: ConversationPage,
  /** Called if the conversation in the address was not found or could not be read. */
  onNotOpened: (entry: 'missing' | 'not-read') => void,
): AddressFollower {
  let seen = mounted;
  let hasEntered = false;

  function write(page: ConversationPage, replace: boolean): void {
    seen = page;
    writer.write(conversationPath(page.tab, page.conversationId), { replace });
  }

  function writeOpenConversation(replacesNewChat = false): void {
    const open = chat.getState().activeConversation;
    const shown = conversationPageAt(writer.shownPath());
    if (!open) {
      if (shown) write({ tab: shown.tab, conversationId: null }, false);
    } else if (isConversationTab(open.type)) {
      // If the address names the conversation under the wrong tab it is replaced, because Back would otherwise lead to
      // it again.
      write(
        { tab: open.type, conversationId: open.id },
        replacesNewChat || shown?.conversationId === open.id,
      );
    }
  }

  async function follow(page: ConversationPage): Promise<void> {
    const outcome = await followAddressedConversation(parts, chat, list, page);
    if (outcome !== 'missing' && outcome !== 'not-read' && outcome !== 'offline') return;
    write({ tab: page.tab, conversationId: null }, true);
    chat.getState().clearActiveConversation();
    if (outcome !== 'offline') onNotOpened(outcome);
  }

  return {
    addressMoved() {
      const page = conversationPageAt(writer.shownPath());
      if (!page) return;
      const namesAnother = page.conversationId !== seen.conversationId;
      const isAnotherList = page.conversationId === null && page.tab !== seen.tab;
      if (!namesAnother && !isAnotherList) return;
      seen = page;
      if (hasEntered) void follow(page);
      // This also cancels the opening of the first conversation, whose address was left.
      else chat.getState().clearActiveConversation();
    },

    start(entry) {
      hasEntered = true;
      const open = chat.getState().activeConversation;
      const hasMoved = seen !== mounted;
      const wasPicked = open !== null && open.id !== mounted.conversationId;
      if (hasMoved && !wasPicked) void follow(seen);
      else if (open) writeOpenConversation();
      else if (entry === 'missing' || entry === 'not-read') {
        write({ tab: mounted.tab, conversationId: null }, true);
        onNotOpened(entry);
      }

      return chat.subscribe((now, before) => {
        if (now.activeConversation?.id !== before.activeConversation?.id)
          writeOpenConversation(before.newChat !== null);
      });
    },

    showTab(tab) {
      write({ tab, conversationId: null }, false);
      chat.getState().clearActiveConversation();
    },
  };
}
