import type { Conversation } from '@velmora/core/conversation/conversation';
import type { HttpClient } from '@velmora/core/http/http-client';

export interface CustomerStoreParts {
  http: HttpClient;
  /** Called with each conversation in a response, even if another one is shown by then. */
  applyUpdatedConversation(updated: Conversation): void;
}
