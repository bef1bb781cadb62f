import type { Conversation } from '@velmora/core/conversation/conversation';
import type { HttpClient } from '@velmora/core/http/http-client';

export interface CustomerStoreParts {
  http: HttpClient;
  /** Gets every conversation that the site responds with, whichever one the panel shows by then. */
  applyUpdatedConversation(updated: Conversation): void;
}
