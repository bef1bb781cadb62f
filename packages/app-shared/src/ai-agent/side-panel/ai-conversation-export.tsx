/*
 * Offers a super admin a button that opens the export of the active conversation. The outer
 * component decides whether there is anything to show, and the inner one renders the section and
 * opens the path through the platform's link opening.
 */
import {
  aiConversationExportPath,
  CONVERSATION_EXPORT_WORDS,
} from '@velmora/core/ai-agent/side-panel/conversation-export';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useLinkOpening } from '@velmora/hooks/platform/platform-context';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';

import { SidePanelSection } from './side-panel-section';

export function AiConversationExport() {
  const { currentUser } = useWorkspacePage().pageData;
  const conversationId = useAiChat((state) => state.activeConversation?.id);
  const online = useAiChat((state) => state.online);
  // Both conditions must hold: the person is a super admin, and a conversation with an id is
  // active. A new chat without a conversation therefore shows no section.
  if (!currentUser.isSuperAdmin || !conversationId) return null;

  return <ConversationExportSection conversationId={conversationId} blockedBy={readOnlyReasonOf(online)} />;
}

function ConversationExportSection({
  conversationId,
  blockedBy,
}: {
  conversationId: string;
  /**
   * Null while the export can be opened. Otherwise this is the reason, which disables the button
   * and appears as its tooltip.
   */
  blockedBy: string | null;
}) {
  const linkOpening = useLinkOpening();

  return (
    <SidePanelSection title={CONVERSATION_EXPORT_WORDS.title} testId="conversation-export-section">
      <StatusText size="xs">{CONVERSATION_EXPORT_WORDS.note}</StatusText>
      <DisabledTooltip content={blockedBy} className="flex self-start">
        <Button
          variant="outline"
          size="toolbar"
          data-test="conversation-export"
          disabled={blockedBy !== null}
          onClick={() => void linkOpening.open(aiConversationExportPath(conversationId))}
        >
          {CONVERSATION_EXPORT_WORDS.button}
        </Button>
      </DisabledTooltip>
    </SidePanelSection>
  );
}
