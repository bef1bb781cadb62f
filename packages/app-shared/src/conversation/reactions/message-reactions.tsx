/*
 * Draws one chip per reaction with its count, followed by a dashed button for adding another. It
 * keeps no state. A press on a chip reports the emoji with the opposite of its current `reacted`,
 * and the plus button reports its own rectangle, so the parent must pass new `reactions` before a
 * chip changes.
 */
import { cn } from '@velmora/core/look/cn';
import type { MessageReaction } from '@velmora/core/conversation/message';
import { REACTION_ICONS } from '@velmora/core/conversation/reactions/reaction-catalog';
import { reactionGlyph } from '@velmora/core/conversation/reactions/reaction-glyph';
import { ConversationIcon } from '../conversation-icon';
import { ReactionIcon } from './reaction-icon';

export const ADD_REACTION_WORDS = '新增表情';

const CHIP_CLASS =
  'flex h-7 cursor-pointer items-center justify-center rounded-full border transition-colors hover:bg-surface-hover';

export interface MessageReactionsProps {
  /**
   * Each `emoji` may occur only once, because it is the React key of its chip. An empty list
   * leaves just the add button.
   */
  reactions: readonly MessageReaction[];
  /** `reacted` is the wanted state: true to add the reaction, false to remove it. */
  onToggle: (emoji: string, reacted: boolean) => void;
  /** Called with the rectangle of the pressed button. */
  onAddEmoji: (box: DOMRect) => void;
  className?: string;
}

export function MessageReactions({ reactions, onToggle, onAddEmoji, className }: MessageReactionsProps) {
  return (
    <div className={cn('flex flex-wrap items-center gap-1', className)}>
      {reactions.map(({ emoji, count, reacted }) => (
        <button
          key={emoji}
          type="button"
          aria-label={`${labelOf(emoji)} ${count}`}
          aria-pressed={reacted}
          data-tip={`${count} 人按了此反應`}
          className={`${CHIP_CLASS} gap-1 border-line px-2 text-xs text-muted aria-pressed:border-edge aria-pressed:bg-surface-press aria-pressed:text-ink`}
          onClick={() => onToggle(emoji, !reacted)}
        >
          <ReactionIcon name={reactionGlyph(emoji)} size={18} />
          {count}
        </button>
      ))}
      <button
        type="button"
        aria-label={ADD_REACTION_WORDS}
        data-tip={ADD_REACTION_WORDS}
        className={`${CHIP_CLASS} w-7 border-dashed border-edge text-muted`}
        onClick={(event) => onAddEmoji(event.currentTarget.getBoundingClientRect())}
      >
        <ConversationIcon name="plus" size="3.5" />
      </button>
    </div>
  );
}

/**
 * The catalog is searched by glyph name, so the emoji is first turned into its glyph. If no entry
 * has that name, the emoji itself becomes the label.
 */
function labelOf(emoji: string): string {
  return REACTION_ICONS.find(({ name }) => name === reactionGlyph(emoji))?.label ?? emoji;
}
