import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '@velmora/core/platform/offline-words';
import { ChatAreaNote } from './chat-area-note';

/** Stands in the chat area's place while the conversation in the address is not on the device. */
export function AwaitingConnection({ onOpenMobileSidebar }: { onOpenMobileSidebar(): void }) {
  return (
    <ChatAreaNote
      testId="awaiting-connection"
      words={NEEDS_CONNECTION_TO_VIEW_WORDS}
      onOpenMobileSidebar={onOpenMobileSidebar}
    />
  );
}
