import { searchAiConversationMessages } from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import {
  SearchMessagesModal,
  type SearchMessagesModalProps,
} from '../../../conversation/search/search-messages-modal';

export function AiMessageSearch(props: Omit<SearchMessagesModalProps, 'search'>) {
  const http = useHttpClient();
  return (
    <SearchMessagesModal {...props} search={(words, id) => searchAiConversationMessages(http, id, words)} />
  );
}
