/*
 * Gives the general search dialog a search over one AI conversation and completes the senders of
 * the results before the dialog receives them.
 */
import { searchAiConversationMessages } from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import { senderKindOf, USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import { useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import {
  SearchMessagesModal,
  type SearchMessagesModalProps,
} from '../../../conversation/search/search-messages-modal';

export function AiMessageSearch(props: Omit<SearchMessagesModalProps, 'search'>) {
  const http = useHttpClient();
  const { currentUser } = useAiChatStores().parts;
  // The site may leave out the sender. Besides the agent, only the person themselves writes here.
  const sender = { ...currentUser, type: USER_PARTICIPANT_TYPE };
  // The sender is spread in last, so it also replaces one that came with the result. Messages of
  // other kinds pass unchanged, and a failed request rejects towards the dialog.
  const search = async (words: string, id: string) =>
    (await searchAiConversationMessages(http, id, words)).map((message) =>
      senderKindOf(message) === 'member' ? { ...message, sender } : message,
    );
  return <SearchMessagesModal {...props} search={search} />;
}
