import { AiChatArea } from '@velmora/app-shared/ai-agent/conversation/ai-chat-area';
import type { WorkFolder } from '@velmora/core/ai-agent/environments/work-folder';
import { ENVIRONMENT_CLONE_WORDS } from '@velmora/core/ai-agent/environments/work-folder-words';
import type { AiChatEntry } from '@velmora/hooks/ai-agent/chat/entry/ai-chat-entry';
import { StatusText } from '@velmora/ui/form/status-text';

export interface CodingDraftProps {
  folder: WorkFolder;
  entry: AiChatEntry;
  onOpenMobileSidebar(): void;
}

/** The draft of a new conversation, under the name of the Environment that it will be fixed to. */
export function CodingDraft({ folder, entry, onOpenMobileSidebar }: CodingDraftProps) {
  return (
    <div data-test="coding-draft" className="flex h-full min-w-0 flex-1 flex-col">
      <div className="flex min-h-12 shrink-0 flex-col justify-center border-b border-line bg-surface-4 px-4 py-1">
        <p className="truncate font-semibold">{folder.name}</p>
        <StatusText size="xs" className="truncate font-mono">
          {folder.path}
        </StatusText>
        {folder.clone_state === 'failed' && (
          <StatusText
            tone="error"
            size="xs"
            role="alert"
            data-test="coding-draft-clone-failed"
            className="py-1"
          >
            {folder.clone_reason}
            {ENVIRONMENT_CLONE_WORDS.failedEmpty}
          </StatusText>
        )}
      </div>
      <div className="flex min-h-0 flex-1">
        <AiChatArea
          variant="coding"
          entry={entry}
          onOpenMobileSidebar={onOpenMobileSidebar}
          sendBlockedBy={folder.clone_state === 'cloning' ? ENVIRONMENT_CLONE_WORDS.cloning : null}
        />
      </div>
    </div>
  );
}
