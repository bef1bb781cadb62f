import { MarkedWords } from '@velmora/app-shared/conversation/search/marked-words';
import type { ContentHit } from '@velmora/core/ai-agent/conversation/content-search';
import { cn } from '@velmora/core/look/cn';
import type { NamedAgent } from '@velmora/core/conversation/chat-agents';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import { ROW_CLASS, RowTime } from './row-parts';

export interface AiContentHitRowProps {
  hit: ContentHit;
  conversation: Conversation;
  /** The text to highlight in the excerpt. */
  words: string;
  agents: readonly NamedAgent[];
  onPick(hit: ContentHit, conversation: Conversation): void;
}

export function AiContentHitRow({ hit, conversation, words, agents, onPick }: AiContentHitRowProps) {
  const { created_at: time, excerpt } = hit.message;
  return (
    <button
      type="button"
      className={cn(ROW_CLASS, 'block hover:bg-surface-hover')}
      onClick={() => onPick(hit, conversation)}
    >
      <span className="flex items-center gap-2">
        <span className="grow truncate">{getDisplayTitle(conversation, agents)}</span>
        {time && <RowTime time={time} />}
      </span>
      <span className="line-clamp-2 text-xs/5 wrap-anywhere text-muted">
        <MarkedWords text={excerpt} words={words} />
      </span>
    </button>
  );
}
