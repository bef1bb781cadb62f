import type { Message } from '@velmora/core/conversation/message';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';

/** What the store of a chat app needs. It exists as long as the page. */
export interface ChatParts {
  http: HttpClient;
  currentUser: { id: string; name: string; avatarUrl: string | null };
  connectivity: Connectivity;
  /** Returns a new random UUID. */
  newMessageId(): string;
  filePreviews: { revoke(url: string): void };
  visibility: { isVisible(): boolean };
  /** Shows a system notification for a new message. `open` is called when the person clicks on it. */
  showMessageAlert(message: Message, open: () => void): void;
}
