import type { Message } from '@velmora/core/conversation/message';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';

/** What the store of a chat app runs on. It lives as long as the page. */
export interface ChatEnvironment {
  http: HttpClient;
  currentUser: { id: string; name: string; avatarUrl: string | null };
  connectivity: Connectivity;
  /** Returns a new random UUID. */
  newMessageId(): string;
  filePreviews: { revoke(url: string): void };
  visibility: { isVisible(): boolean };
  /** Shows the system's alert of a new message. `open` runs when the person presses it. */
  showMessageAlert(message: Message, open: () => void): void;
}
