/*
 * Shows one unsent message with its attachments, the reason it failed and two buttons. The buttons
 * do not send or restore anything themselves: they call the send box that is registered in the
 * shared store for the place of the message. An awaited message is also brought into view when its
 * element is attached.
 */
import { sentAssetAttachment } from '@velmora/core/conversation/message-attachments';
import { lastAct } from '@velmora/core/web/press/at-press';
import { Button } from '@velmora/ui/button/button';
import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { StatusText } from '@velmora/ui/form/status-text';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { useStore } from 'zustand';
import { MessageAttachments, type OpenPictures } from '../attachments/message-attachments';
import { MessageText } from '../text/message-text';
import type { UnsentMessage } from './unsent-messages';
import { useUnsentMessages } from './use-unsent-messages';

export interface UnsentMessageItemProps {
  unsent: UnsentMessage;
  onOpenPictures: OpenPictures;
}

/** A message that the site did not save, in its place in the list. */
export function UnsentMessageItem({ unsent, onOpenPictures }: UnsentMessageItemProps) {
  const { content, assets = [], replacesMessageId } = unsent.message;
  // Read through a selector, so the buttons follow the box as it changes. While no box is
  // registered for this place, it is undefined and both buttons are disabled.
  const box = useStore(useUnsentMessages(), ({ boxes }) => boxes[unsent.place]);
  // Each asset gets its own negative number: -1 for the first, -2 for the second. The order stays
  // that of `assets`, because the filters below look up `isImage` by the same index.
  const attachments = assets.map((asset, index) => sentAssetAttachment(asset, -1 - index));
  return (
    <div
      ref={unsent.isAwaited ? bringIntoView : undefined}
      data-test="unsent-message"
      className="my-2 ml-10 rounded-lg border border-dashed border-danger px-3 py-1.5 sm:ml-11"
    >
      <MessageText text={content} />
      <MessageAttachments
        pics={attachments.filter((_, index) => assets[index]!.isImage)}
        files={attachments.filter((_, index) => !assets[index]!.isImage)}
        onOpenPictures={onOpenPictures}
      />
      <div className="flex flex-wrap items-center gap-x-3">
        <StatusText role="alert" tone="error" size="xs">
          {replacesMessageId && '修改先前的提問：'}
          {unsent.reason}
        </StatusText>
        <Button
          variant="link"
          disabled={!box?.canSend}
          onClick={() => {
            box?.sendAgain(unsent);
            // After a press of Enter the focus stays here, because a second Enter would send what is in the send box.
            if (!lastAct().isKey) box?.focus();
          }}
        >
          再送一次
        </Button>
        <DisabledTooltip content={box?.isEmpty ? undefined : '輸入框裡還有別的內容'}>
          <Button
            variant="muted-link"
            disabled={!box?.isEmpty}
            onClick={() => {
              // Enabled only while the box is empty, so that the returned message does not meet
              // other content there.
              box?.takeBack(unsent);
              box?.focus();
            }}
          >
            放回輸入框
          </Button>
        </DisabledTooltip>
      </div>
    </div>
  );
}
