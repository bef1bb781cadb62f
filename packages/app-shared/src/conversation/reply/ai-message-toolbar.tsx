/*
 * Draws the row of small buttons under an AI message. It handles copying itself and leaves the
 * other actions to its parent. `busy` removes the buttons for asking again and editing, whereas a
 * `blockedBy` text keeps a button in place, disabled, with the reason as its tooltip.
 */
import type { MessageRun } from '@velmora/core/ai-agent/model-words';
import { AI_TOOLBAR_WORDS as WORDS, runCaptionOf } from '@velmora/core/ai-agent/reply/ai-toolbar-words';
import { cn } from '@velmora/core/look/cn';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { IconButton } from '@velmora/ui/button/icon-button';
import { Spinner } from '@velmora/ui/status/spinner';
import { ConversationIcon, type ConversationIconName } from '../conversation-icon';

/**
 * The keys also define the type of `readAloud.phase`, so a new phase needs an icon here.
 */
const READ_ALOUD_ICONS = { idle: 'speaker', loading: 'spinner', playing: 'stop' } as const;

/**
 * Works only inside an element with the class `group/message`. The focus rule shows the row to
 * people who reach it by keyboard and never hover.
 */
const SHOWN_ON_HOVER_CLASS =
  'hover-tool group-hover/message:hover-tool-shown has-focus-visible:hover-tool-shown';

export interface AiMessageToolbarProps {
  /** The text that 複製 copies. */
  content: string;
  run?: MessageRun | null;
  canAskAgain: boolean;
  canEdit: boolean;
  /** A message is being sent, or the AI is replying. */
  busy: boolean;
  askAgainBlockedBy?: string | null;
  onRetry: () => void;
  onEdit: () => void;
  /**
   * Without a value, the button is left out.
   */
  readAloud?: { phase: keyof typeof READ_ALOUD_ICONS; onToggle: () => void } | null;
  /**
   * `isContinuing` disables the button and shows a spinner, but the tooltip stays the plain label.
   * `blockedBy` disables it and explains why.
   */
  continuation?: { isContinuing: boolean; blockedBy: string | null; onPress: () => void } | null;
}

/** The buttons under one message of an AI conversation. */
export function AiMessageToolbar({
  content,
  run,
  canAskAgain,
  canEdit,
  busy,
  askAgainBlockedBy,
  onRetry,
  onEdit,
  readAloud,
  continuation,
}: AiMessageToolbarProps) {
  const { copy, justCopied } = useCopy();
  // `loading` counts as reading, so the button already offers to stop while its icon is a spinner.
  // The row also stays visible without hovering until the phase is `idle` again.
  const isReading = readAloud != null && readAloud.phase !== 'idle';

  return (
    <div
      data-test="ai-message-toolbar"
      className={cn(
        '-ml-1.5 flex items-center transition-opacity duration-150',
        !isReading && SHOWN_ON_HOVER_CLASS,
      )}
    >
      <ToolbarButton
        label={justCopied() ? WORDS.copied : WORDS.copy}
        icon={justCopied() ? 'check' : 'copy'}
        onPress={() => void copy(content)}
      />
      {readAloud && (
        <ToolbarButton
          label={isReading ? WORDS.stopReading : WORDS.readAloud}
          icon={READ_ALOUD_ICONS[readAloud.phase]}
          onPress={readAloud.onToggle}
        />
      )}
      {continuation && (
        <ToolbarButton
          label={WORDS.continue}
          icon={continuation.isContinuing ? 'spinner' : 'reply'}
          disabled={continuation.isContinuing}
          blockedBy={continuation.blockedBy}
          onPress={continuation.onPress}
        />
      )}
      {canAskAgain && !busy && (
        <ToolbarButton
          label={WORDS.askAgain}
          icon="refresh"
          blockedBy={askAgainBlockedBy}
          onPress={onRetry}
        />
      )}
      {canEdit && !busy && <ToolbarButton label={WORDS.edit} icon="pencil" onPress={onEdit} />}
      {run && <span className="ml-2 truncate text-xs text-muted">{runCaptionOf(run)}</span>}
    </div>
  );
}

interface ToolbarButtonProps {
  label: string;
  icon: ConversationIconName | 'spinner';
  disabled?: boolean;
  /**
   * A reason disables the button even if `disabled` is false, and replaces the label in the
   * tooltip but not in the accessible name. Null and an empty string both count as no reason.
   */
  blockedBy?: string | null;
  /**
   * Called without the click event, so a handler never receives it as an unexpected argument.
   */
  onPress: () => void;
}

function ToolbarButton({ label, icon, disabled = false, blockedBy, onPress }: ToolbarButtonProps) {
  return (
    // A disabled button gets no pointer events, so the tooltip is on the element around it.
    <span className="inline-flex" data-tip={blockedBy || label}>
      <IconButton label={label} disabled={disabled || Boolean(blockedBy)} onClick={() => onPress()}>
        {icon === 'spinner' ? (
          <Spinner size="3.5" tone="quiet" />
        ) : (
          <ConversationIcon name={icon} size="3.5" />
        )}
      </IconButton>
    </span>
  );
}
