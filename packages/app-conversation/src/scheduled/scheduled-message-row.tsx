/*
 * Draws one scheduled message: a large button with its chat, time and first line, and beside it
 * the actions. It keeps no state and sends nothing itself; everything goes up through the
 * callbacks. While the message is being sent, words take the place of the actions, so it cannot be
 * changed or deleted halfway.
 */
import type { ScheduledMessage } from '@velmora/core/conversation/scheduled/scheduled-message';
import {
  attachmentLineOf,
  firstLineOf,
  rowChatNameOf,
  unsentWords,
} from '@velmora/core/conversation/scheduled/scheduled-words';
import { sendTimeWords } from '@velmora/core/conversation/scheduled/send-time';
import { Button } from '@velmora/ui/button/button';
import { SendTimeMenu, type SendTimeMenuProps } from './send-time-menu';

export interface ScheduledMessageRowProps {
  message: ScheduledMessage;
  chatName: string;
  /**
   * The time zone in which the send time is written.
   */
  zone: string;
  online: boolean;
  onOpen: () => void;
  onEdit: () => void;
  /**
   * Both types are taken from the time menu, because the functions are handed to it as they are. A
   * change of its props shows up here as a type error.
   */
  onReschedule: SendTimeMenuProps['onPick'];
  rescheduleWarningFor: SendTimeMenuProps['warningFor'];
  onSendNow: () => void;
  onDelete: () => void;
}

export function ScheduledMessageRow(props: ScheduledMessageRowProps) {
  const { message, chatName, zone, onOpen } = props;
  const attachmentLine = attachmentLineOf(message);
  // Not tied to the status 'sending' below: a message that failed shows its reason here and keeps
  // its actions, so it can be moved or sent again.
  const unsent = unsentWords(message);

  return (
    <li className="flex flex-col gap-x-2 p-2 sm:flex-row sm:items-center">
      <button
        type="button"
        className="flex min-w-0 grow cursor-pointer flex-col items-stretch gap-0.5 rounded-md px-2 py-1.5 text-left -outline-offset-2 transition-colors hover:bg-surface-hover"
        onClick={() => onOpen()}
      >
        <span className="truncate font-semibold">{rowChatNameOf(chatName, message)}</span>
        <span className="text-xs text-primary-ink">{sendTimeWords(message.sendAt, zone)}</span>
        <span className="truncate">{firstLineOf(message)}</span>
        {attachmentLine && <span className="text-xs text-muted">{attachmentLine}</span>}
        {unsent && <span className="text-xs text-danger-ink">{unsent}</span>}
      </button>
      {message.status === 'sending' ? (
        <span className="shrink-0 px-2.5 text-muted">正在送出</span>
      ) : (
        <RowActions {...props} />
      )}
    </li>
  );
}

/**
 * The actions need the site, so they are all disabled offline. Opening the chat with the large
 * button stays possible.
 */
function RowActions({
  message,
  online,
  onEdit,
  onReschedule,
  rescheduleWarningFor,
  onSendNow,
  onDelete,
}: ScheduledMessageRowProps) {
  // `as const` keeps 'quiet' and 'toolbar' as literal types; as plain strings they would not fit
  // props that accept a fixed set of names. The object is spread first, so a `className` given
  // after it is kept.
  const action = { variant: 'quiet', size: 'toolbar', disabled: !online } as const;
  return (
    <div className="flex shrink-0">
      <Button {...action} onClick={() => onEdit()}>
        編輯
      </Button>
      <SendTimeMenu
        title="改時間"
        trigger={<Button {...action}>改時間</Button>}
        disabled={!online}
        initial={message.sendAt}
        onPick={onReschedule}
        warningFor={rescheduleWarningFor}
      />
      <Button {...action} data-decides="" onClick={() => onSendNow()}>
        立即傳送
      </Button>
      <Button
        {...action}
        className="text-danger-ink not-disabled:hover:bg-danger-wash not-disabled:hover:text-danger-ink"
        onClick={() => onDelete()}
      >
        刪除
      </Button>
    </div>
  );
}
