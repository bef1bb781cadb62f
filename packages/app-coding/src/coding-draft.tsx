import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import { ENVIRONMENT_CLONE_WORDS } from '@velmora/core/ai-agent/environments/environment-words';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { StatusText } from '@velmora/ui/form/status-text';
import type { ReactNode } from 'react';

export interface CodingDraftProps {
  /** The Environment of the draft. Null for a conversation that exists. */
  environment: Environment | null;
  children: ReactNode;
}

/**
 * Shows the name of the Environment above the draft of a new conversation. The chat area stays mounted when the draft
 * becomes a conversation, so that its send box keeps the focus.
 */
export function CodingDraft({ environment, children }: CodingDraftProps) {
  return (
    <div
      data-test={environment ? 'coding-draft' : undefined}
      className={environment ? 'flex h-full min-w-0 flex-1 flex-col' : 'contents'}
    >
      {environment && <DraftHead environment={environment} />}
      <div className={environment ? 'flex min-h-0 flex-1' : 'contents'}>{children}</div>
    </div>
  );
}

function DraftHead({ environment }: { environment: Environment }) {
  return (
    <div className="flex min-h-12 shrink-0 flex-col justify-center border-b border-line bg-surface-4 px-4 py-1">
      <p className="truncate font-semibold">{toVisibleText(environment.name)}</p>
      <StatusText size="xs" className="truncate font-mono">
        {toVisibleText(environment.path)}
      </StatusText>
      {environment.clone_state === 'failed' && (
        <StatusText
          tone="error"
          size="xs"
          role="alert"
          data-test="coding-draft-clone-failed"
          className="py-1"
        >
          {environment.clone_reason}
          {ENVIRONMENT_CLONE_WORDS.failedEmpty}
        </StatusText>
      )}
    </div>
  );
}
