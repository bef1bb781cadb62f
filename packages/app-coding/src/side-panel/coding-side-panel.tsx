import { AiSidePanel } from '@velmora/app-shared/ai-agent/side-panel/ai-side-panel';
import type { SidePanelPart } from '@velmora/app-shared/ai-agent/side-panel/side-panel-parts';
import { SidePanelSection } from '@velmora/app-shared/ai-agent/side-panel/side-panel-section';
import { SIDE_PANEL_PART } from '@velmora/core/ai-agent/side-panel/side-panel-parts';
import { backgroundListSecondsOf } from '@velmora/core/coding/environment-actions';
import { ENVIRONMENT_VIEW_WORDS } from '@velmora/core/coding/environment-view-words';
import { ENVIRONMENT_ACTIONS_ELSEWHERE } from '@velmora/core/coding/local-folder-words';
import { placeKeyOf } from '@velmora/core/platform/local-folder-place';
import { useAiChat } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useFolderRefresh } from '@velmora/hooks/coding/folder-refresh';
import { useTabComesBack } from '@velmora/shell/frame/use-tab-comes-back';
import { StatusText } from '@velmora/ui/form/status-text';
import {
  type ConversationEnvironment,
  useConversationEnvironment,
} from '../environment/conversation-environment';
import { CommandsSection } from './commands/commands-section';
import { FolderChangesSection } from './folder-changes-section';
import { FolderFilesSection } from './folder-files-section';

/** The AI chat's Side Panel, with 變更, 指令 and 檔案 after the part about the Environment. */
export function CodingSidePanel({ open, onClose }: { open: boolean; onClose(): void }) {
  const conversationEnvironment = useConversationEnvironment();
  const online = useAiChat((state) => state.online);
  const { bump } = useFolderRefresh();
  // Another window, an editor or a terminal may have changed the files or the branch. Without reading them again,
  // Commit could use another branch than the visible one.
  useTabComesBack(bump, conversationEnvironment.environment?.kind === 'local');
  return (
    <AiSidePanel
      open={open}
      onClose={onClose}
      afterEnvironment={codingParts(conversationEnvironment, online)}
    />
  );
}

function codingParts(
  { conversationId, environment, folder, actions }: ConversationEnvironment,
  online: boolean,
): SidePanelPart[] {
  if (conversationId === null) return [];
  const everySeconds = environment && backgroundListSecondsOf(environment, online);
  const commands = {
    key: SIDE_PANEL_PART.backgroundCommands,
    content: (
      <CommandsSection key={conversationId} conversationId={conversationId} everySeconds={everySeconds} />
    ),
  };

  if (!environment || !folder || !actions) {
    const elsewhere = { key: SIDE_PANEL_PART.changes, content: <ActionsElsewhere /> };
    return environment?.kind === 'local' ? [elsewhere, commands] : [commands];
  }

  // All conversations of a Local Environment share its folder, but in the cloud each has its own sandbox. Data and text
  // of one must never be shown for another.
  const folderKey = environment.kind === 'cloud' ? conversationId : placeKeyOf(folder);
  return [
    {
      key: SIDE_PANEL_PART.changes,
      content: (
        <FolderChangesSection key={folderKey} place={folderKey} folder={folder} environment={environment} />
      ),
    },
    commands,
    { key: SIDE_PANEL_PART.files, content: <FolderFilesSection key={folderKey} folder={folder} /> },
  ];
}

function ActionsElsewhere() {
  return (
    <SidePanelSection title={ENVIRONMENT_VIEW_WORDS.changes} testId="environment-elsewhere">
      <StatusText size="xs">{ENVIRONMENT_ACTIONS_ELSEWHERE}</StatusText>
    </SidePanelSection>
  );
}
