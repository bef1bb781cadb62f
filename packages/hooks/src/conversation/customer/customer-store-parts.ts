import type { ChatAnswer } from '@velmora/core/conversation/requests/conversation-shapes';
import type { HttpClient } from '@velmora/core/http/http-client';

export interface CustomerStoreParts {
  http: HttpClient;
  /** Called with each response about a conversation, even if another one is shown by then. */
  applyUpdatedConversation(answer: ChatAnswer): void;
}
