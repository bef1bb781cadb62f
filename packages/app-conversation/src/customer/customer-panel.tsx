/*
 * Draws the side panel for the customer of the open conversation, which it reads from the visit's
 * chat store and does not get from its parent. The profile is drawn for every open conversation,
 * the managers only where takesManagers allows them. Closing is left to the parent.
 */
import { takesManagers } from '@velmora/core/conversation/list/customer-managers';
import { useConversationChat } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { PanelHeader } from '../frame/panel-header';
import { CustomerManagersSection } from './customer-managers-section';
import { CustomerProfile } from './customer-profile';

/** The 客戶資訊 panel: the customer of the open conversation, and the people responsible for them. */
export function CustomerPanel({ onClose }: { onClose: () => void }) {
  // Without an open conversation there is no customer, so not even the header is drawn.
  const conversation = useConversationChat((state) => state.activeConversation);
  if (!conversation) return null;

  return (
    <section
      aria-label="客戶資訊"
      className="flex min-w-0 flex-1 flex-col border-l border-line lg:w-80 lg:flex-none"
    >
      <PanelHeader icon="external" title="客戶資訊" onClose={onClose} />
      <div className="min-h-0 flex-1 overflow-y-auto">
        <CustomerProfile conversation={conversation} />
        {takesManagers(conversation) && <CustomerManagersSection conversation={conversation} />}
      </div>
    </section>
  );
}
