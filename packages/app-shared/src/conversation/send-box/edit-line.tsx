import { toVisibleText } from '@velmora/core/text/visible-text';
import { IconButton } from '@velmora/ui/button/icon-button';
import { ConversationIcon } from '../conversation-icon';

export interface EditLineProps {
  /** The text of the message that is being edited. */
  original: string;
  /** True if the conversation has gone on since the edit began, for instance in another window. */
  isOutdated: boolean;
  onCancel(): void;
}

/** Says above the text of a send box whether it will replace an earlier message. */
export function EditLine({ original, isOutdated, onCancel }: EditLineProps) {
  return (
    <div
      role="status"
      className="flex items-center gap-2 rounded-t-lg border-b border-line bg-primary-wash py-0.5 pr-1 pl-3.5 text-xs text-primary-ink"
    >
      <ConversationIcon name="pencil" size="3.5" />
      <span className="shrink-0">
        {isOutdated ? '這則提問後面已有新的訊息，送出後成為新的提問' : '修改提問，送出後取代它和後面的回答'}
      </span>
      <span className="min-w-0 grow truncate text-ink">{toVisibleText(original)}</span>
      <IconButton label="取消修改" data-tip="取消修改" onClick={() => onCancel()}>
        <ConversationIcon name="close" size="3.5" />
      </IconButton>
    </div>
  );
}
