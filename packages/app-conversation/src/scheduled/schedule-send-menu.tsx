/*
 * Schedules what is in a send box for a time picked from a menu. A pick runs through `box.submit`,
 * which hands over the message; the store then sends it to the site, and a toast shows the send
 * time or the refusal. The outcome goes back two ways: to the box, and to the menu that asked for
 * the pick.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { SEND_GROUP_BUTTON_CLASS } from '@velmora/app-shared/conversation/send-box/send-control';
import type { SubmitBox } from '@velmora/app-shared/conversation/send-box/use-box-send';
import { cn } from '@velmora/core/look/cn';
import { metaWindowWarning } from '@velmora/core/conversation/scheduled/send-time';
import type { ChatSend } from '@velmora/core/conversation/send-box/chat-send';
import type { ConversationSend } from '@velmora/hooks/conversation/chat/send-slice';
import type { ScheduleTarget } from '@velmora/hooks/conversation/scheduled/scheduled-message-store';
import {
  useConversationList,
  useScheduledMessages,
} from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { SendTimeMenu } from './send-time-menu';
import { useScheduledToasts } from './use-scheduled-toasts';

const TITLE = '排程傳送';

export interface ScheduleSendMenuProps {
  box: SubmitBox;
  target: ScheduleTarget;
  /** Adds the mentions in the message's text. Without it, nobody is mentioned. */
  withMentions?: (send: ChatSend) => ConversationSend;
}

/** The arrow beside the send button. The message stays in the send box until the site has scheduled it. */
export function ScheduleSendMenu({ box, target, withMentions = (send) => send }: ScheduleSendMenuProps) {
  const schedule = useScheduledMessages((state) => state.schedule);
  // Needed for the warning about late times. It is undefined when the chat is not in the list, and
  // is passed on like that.
  const chat = useConversationList((state) =>
    state.conversations.find(({ id }) => id === target.conversationId),
  );
  const { showSendTime, showRefusal } = useScheduledToasts();

  async function pick(sendAt: string, zone: string): Promise<boolean> {
    // Stays false if the box does not run the callback, so the menu is then told that nothing was
    // scheduled.
    let isAccepted = false;
    await box.submit(async (send) => {
      const outcome = await schedule(target, withMentions(send), sendAt);
      // Shows the time from the outcome and not the picked `sendAt`, written in the zone in which
      // the person picked it.
      if (outcome.scheduled) showSendTime(outcome.sendAt, zone);
      else showRefusal(outcome.refusal);
      isAccepted = outcome.scheduled;
      // Tells the box whether the message was taken. After a refusal the text is still there for
      // another try.
      return outcome.scheduled;
    });
    return isAccepted;
  }

  return (
    <DisabledTooltip content={TITLE}>
      <SendTimeMenu
        title={TITLE}
        disabled={!box.canSend}
        onPick={pick}
        warningFor={(sendAt) => metaWindowWarning(chat, sendAt)}
        trigger={
          <button
            type="button"
            aria-label={TITLE}
            disabled={!box.canSend}
            className={cn(SEND_GROUP_BUTTON_CLASS, 'w-6 rounded-l-none')}
          >
            <ConversationIcon name="chevron-down" size="3.5" />
          </button>
        }
      />
    </DisabledTooltip>
  );
}
