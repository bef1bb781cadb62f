/*
 * Draws the paperclip button of a send box. It is disabled during sending, without room, or when
 * something blocks attaching. The tooltip is chosen from the block and the room alone, so it is
 * not told about sending.
 */
import { attachTip } from '@velmora/core/conversation/send-box/attachment-limits';
import { IconButton } from '@velmora/ui/button/icon-button';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { ConversationIcon } from '../../conversation-icon';

export interface SendBoxAttachButtonProps {
  sending: boolean;
  /** How many more attachments fit. */
  room: number;
  /**
   * An empty string does not disable the button.
   */
  blockedBy?: string | null;
  onAttach(): void;
}

export function SendBoxAttachButton({ sending, room, blockedBy, onAttach }: SendBoxAttachButtonProps) {
  return (
    <DisabledTooltip content={attachTip(blockedBy, room)}>
      <IconButton
        label="附加檔案"
        disabled={sending || room === 0 || Boolean(blockedBy)}
        onClick={() => onAttach()}
      >
        <ConversationIcon name="paperclip" />
      </IconButton>
    </DisabledTooltip>
  );
}
