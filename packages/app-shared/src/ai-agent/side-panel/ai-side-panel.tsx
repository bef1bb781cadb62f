import { openTaskConversationId } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { SIDE_PANEL_PART } from '@velmora/core/ai-agent/side-panel/side-panel-parts';
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { prefersReducedMotion } from '@velmora/ui/prefers-reduced-motion';
import { usePresence } from '@velmora/ui/use-presence';

import { useAiTaskPanelParts } from '../task-panel/use-ai-task-panel-parts';
import { AiBrowserComputer } from './ai-browser-computer';
import { AiConversationExport } from './ai-conversation-export';
import { AiEarlierSummary } from './ai-earlier-summary';
import { AiPointUsage } from './ai-point-usage';
import { AiScheduledWork } from './ai-scheduled-work';
import { AiEnvironment } from './ai-environment';
import { SidePanel } from './side-panel';
import { type SidePanelPart, SidePanelParts } from './side-panel-parts';

export interface AiSidePanelProps {
  open: boolean;
  onClose(): void;
  /** The parts that the app adds to the panel of a Task Conversation. */
  afterEnvironment?: readonly SidePanelPart[];
}

const LEAVE_MS = 150;
const SHOWN_CLASS =
  'motion-safe:transition-[translate] motion-safe:duration-200 ease-out motion-safe:starting:translate-x-full';
/** While the panel slides out it is taken out of the row, so that the chat gets its space back at once. */
const LEAVING_CLASS =
  'absolute top-0 right-0 z-10 translate-x-full transition-[translate] duration-150 ease-in max-lg:left-0';

const TASK_PARTS: readonly SidePanelPart[] = [
  { key: SIDE_PANEL_PART.environment, content: <AiEnvironment /> },
  { key: SIDE_PANEL_PART.browserComputer, content: <AiBrowserComputer /> },
];

const COMMON_PARTS: readonly SidePanelPart[] = [
  { key: SIDE_PANEL_PART.scheduledWork, content: <AiScheduledWork /> },
  { key: SIDE_PANEL_PART.earlierSummary, content: <AiEarlierSummary /> },
  { key: SIDE_PANEL_PART.pointUsage, content: <AiPointUsage /> },
  { key: SIDE_PANEL_PART.conversationExport, content: <AiConversationExport /> },
];

/**
 * The Side Panel of the open AI Conversation. While it is closed, none of its parts is mounted or reads anything. It
 * must be the last child of a flex row that is `relative` and clips its overflow.
 */
export function AiSidePanel({ open, onClose, afterEnvironment = [] }: AiSidePanelProps) {
  const isShown = useAiChat((state) => state.activeConversation !== null) && open;
  const hasMotion = !prefersReducedMotion();
  const isPresent = usePresence(isShown, hasMotion ? LEAVE_MS : 0);
  if (!(hasMotion ? isPresent : isShown)) return null;

  return (
    <SidePanel onClose={onClose} className={isShown ? SHOWN_CLASS : LEAVING_CLASS}>
      <ConversationParts afterEnvironment={afterEnvironment} />
    </SidePanel>
  );
}

function ConversationParts({ afterEnvironment }: { afterEnvironment: readonly SidePanelPart[] }) {
  const personId = useAiChatStores().parts.currentUser.id;
  const isTask = useAiChat(openTaskConversationId) !== null;
  const taskPanel = useAiTaskPanelParts();
  const parts = isTask ? [...taskPanel, ...TASK_PARTS, ...afterEnvironment, ...COMMON_PARTS] : COMMON_PARTS;

  return <SidePanelParts parts={parts} personId={personId} />;
}
