import type { WorkFolder } from '@velmora/core/ai-agent/environments/work-folder';
import { ENVIRONMENT_CLONE_WORDS } from '@velmora/core/ai-agent/environments/work-folder-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { StatusText } from '@velmora/ui/form/status-text';
import type { ReactNode } from 'react';

export interface CodingDraftProps {
  /** The Environment of the draft. Null for a conversation that exists. */
  folder: WorkFolder | null;
  children: ReactNode;
}

/**
 * Shows the name of the Environment above the draft of a new conversation. The chat area stays mounted when the draft
 * becomes a conversation, so that its send box keeps the focus.
 */
export function CodingDraft({ folder, children }: CodingDraftProps) {
  return (
    <div
      data-test={folder ? 'coding-draft' : undefined}
      className={folder ? 'flex h-full min-w-0 flex-1 flex-col' : 'contents'}
    >
      {folder && <DraftHead folder={folder} />}
      <div className={folder ? 'flex min-h-0 flex-1' : 'contents'}>{children}</div>
    </div>
  );
}

function DraftHead({ folder }: { folder: WorkFolder }) {
  return (
    <div className="flex min-h-12 shrink-0 flex-col justify-center border-b border-line bg-surface-4 px-4 py-1">
      <p className="truncate font-semibold">{toVisibleText(folder.name)}</p>
      <StatusText size="xs" className="truncate font-mono">
        {toVisibleText(folder.path)}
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
  );
}
