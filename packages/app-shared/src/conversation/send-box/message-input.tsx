import type { PaletteCollection } from '@velmora/core/conversation/palette-collection';
import { CHAT_ATTACH, type ChatAttach } from '@velmora/core/conversation/send-box/chat-attach';
import { canSend } from '@velmora/core/conversation/send-box/can-send';
import {
  type ChatSend,
  OFFLINE_SEND_NOTICE,
  type SendOutcome,
} from '@velmora/core/conversation/send-box/chat-send';
import type { EditDraft } from '@velmora/core/conversation/send-box/edit-draft';
import { sendButtonOf } from '@velmora/core/conversation/send-box/send-button';
import type { WorkStop } from '@velmora/core/conversation/work-stop';
import { chatDisplaySettingsStore } from '@velmora/core/web/chat-display-settings-store';
import { focusIsHeld } from '@velmora/core/web/keyboard/focus-is-held';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { atPress } from '@velmora/core/web/press/at-press';
import { useWorkStopHold } from '@velmora/hooks/conversation/use-work-stop-hold';
import { useJustShown } from '@velmora/ui/button/use-just-shown';
import {
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useState,
} from 'react';
import { useStore } from 'zustand';
import { useWorkspaceConnectivity } from '../../layout/use-workspace-connectivity';
import { SendBoxAttachButton } from './attachments/send-box-attach-button';
import { SendBoxAttachmentStrip } from './attachments/send-box-attachment-strip';
import { pickedItemOf } from './attachments/send-box-uploads';
import { useBoxAttaching } from './attachments/use-box-attaching';
import { useChatPaletteMenu } from './palette/use-chat-palette-menu';
import type { TextOwner } from './lost-places';
import { MessageTakeover } from './message-takeover';
import { SendControl } from './send-control';
import { sendsOnKey } from './sends-on-key';
import { EditLine } from './edit-line';
import { useBoxEdit } from './use-box-edit';
import { type BoxFillSources, useBoxFills } from './use-box-fills';
import { useBoxFit } from './use-box-fit';
import {
  deliverMessage,
  type MessageDelivery,
  type SubmitBox,
  useBoxSend,
  useSubmitting,
} from './use-box-send';
import { useBoxWords } from './use-box-words';
import { useUnsentReport } from './use-unsent-messages';
import { type SendBoxWords, useWordsAtCaret } from './use-words-at-caret';

export interface MessageInputProps {
  /** Names the conversation or thread that the box writes to. A message that failed is shown only there. */
  place: string;
  /**
   * The key under which text and attachments are kept while the person is elsewhere. Use it as the `key` of the box
   * too.
   */
  keptAs?: string;
  /** The `keptAs` of boxes that cannot be opened any more. Their messages move to this one. */
  takesOver?: readonly string[];
  /** What the message is written for. If somebody deletes it, the text is offered for copying. */
  owner?: TextOwner | null;
  /** True while a message of this screen is being sent, or answered by the AI. */
  sending: boolean;
  online: boolean;
  /**
   * The box is emptied at once, and the person may leave it. A message that could not be sent is shown in the list.
   * Null until the chat exists and has been found, but its first message can be typed meanwhile.
   */
  onSend: ((message: ChatSend) => Promise<SendOutcome>) | null;
  /** Whether the chat could not be created. What is typed then waits for nothing. */
  hasFailed?: boolean;
  onInputHeightChange?: () => void;
  palettes?: readonly PaletteCollection[];
  /** A control that is attached to the right of 送出. */
  sendMenu?: (box: SubmitBox) => ReactNode;
  /** Given only in an AI conversation. */
  ai?: AiSendBoxParts;
}

export interface AiSendBoxParts extends BoxFillSources {
  /** The earlier message that is being edited. */
  editDraft?: EditDraft | null;
  /** True if the edit can no longer replace that message, and will be sent as a new one. */
  editIsOutdated?: boolean;
  attach?: ChatAttach;
  /** The reason why nothing can be attached. */
  attachBlockedBy?: string | null;
  /** True if nothing may be sent. */
  blocked?: boolean;
  /** Renders the microphone button. */
  speech?: (box: SendBoxWords) => ReactNode;
  /** Whether the streaming reply may be stopped from this box. The default is true. */
  stoppable?: boolean;
  workStop?: WorkStop | null;
  onEditDraftEnded?: () => void;
  onStop?: () => void;
  /** Shown directly after the paperclip. */
  leading?: ReactNode;
  /** A line below the controls. */
  notice?: ReactNode;
}

const NO_PALETTES: readonly PaletteCollection[] = [];
const NO_AI_PARTS: AiSendBoxParts = {};

/**
 * Keeps the focus in the text box if a press hits no button. A press on a disabled button counts as a press beside it,
 * for example the second press of a double click on 停止工作.
 */
function keepFocusInText(event: MouseEvent): void {
  const target = event.target as Element;
  // React also reports the presses in menus and dialogs that were opened from here.
  if (event.currentTarget.contains(target) && !target.closest('button')) event.preventDefault();
}

/** The text box and the buttons with which a message is written and sent, in every chat app. */
export function MessageInput(props: MessageInputProps) {
  const { place, sending, online, onSend, palettes = NO_PALETTES, ai = NO_AI_PARTS } = props;
  const keptPlace = props.keptAs ?? null;
  const { words, setWords, kept } = useBoxWords(keptPlace);
  const [textArea, setTextArea] = useState<HTMLTextAreaElement | null>(null);
  const [frame, setFrame] = useState<HTMLElement | null>(null);

  const submitting = useSubmitting(keptPlace);
  const isSubmitting = useStore(submitting);
  const attachBlockedBy = isSubmitting ? '正在排程這則訊息' : ai.attachBlockedBy;
  const attaching = useBoxAttaching(ai.attach ?? CHAT_ATTACH, attachBlockedBy, keptPlace);
  const { attachments } = attaching;
  const atCaret = useWordsAtCaret(textArea, words, setWords);
  const palette = useChatPaletteMenu({ textArea, words, palettes, onPicked: atCaret.write });
  const [takenOver, setTakenOver] = useState(0);
  useBoxFills(ai, textArea, atCaret.write);
  const edit = useBoxEdit({
    ...ai,
    keptPlace,
    words,
    setWords,
    write: atCaret.write,
    kept,
    attachments,
  });
  const stopHold = useWorkStopHold();
  const { connectivity } = useWorkspaceConnectivity();
  // While a send box is shown, the page stays online in a short gap of the connection, and a message waits for its end.
  useEffect(() => connectivity?.forRows?.show(() => true), [connectivity]);
  useBoxFit(frame, props.onInputHeightChange);

  const editedId = edit?.replacesMessageId;
  useLayoutEffect(() => {
    if (!textArea || !editedId) return;
    textArea.setSelectionRange(textArea.textLength, textArea.textLength);
    textArea.focus();
  }, [editedId, textArea]);

  useLayoutEffect(() => {
    // The box takes the focus when its chat opens, also from the program's menu, and when it has taken over the text of
    // another box, in which the person may still be typing.
    if (!textArea || focusIsHeld(document)) return;
    textArea.setSelectionRange(textArea.textLength, textArea.textLength);
    textArea.focus();
  }, [takenOver, textArea]);

  const hasContent = words.trim() !== '' || attachments.items.length > 0;
  const state = {
    online,
    isReady: onSend !== null,
    sending,
    hasUploaded: attachments.items.every(({ status }) => status === 'done'),
    blocked: ai.blocked === true || isSubmitting,
  };
  const { send, submitBox } = useBoxSend({
    canSend: canSend({ ...state, hasContent }),
    words,
    attachments,
    edit,
    submitting,
    deliver: (message) => deliver(report.unsent.getState().withEarlierId(place, message)),
    emptyBox() {
      // The box may be unmounted before it is drawn again.
      kept.setState('');
      stopHold.holdAfterSend();
    },
    focusBox: () => textArea?.focus(),
  });
  const report = useUnsentReport(
    place,
    { keptPlace, kept, uploads: attaching.uploads, owner: props.owner ?? null },
    {
      // Only the attachments of the box itself may still be on their way.
      canSend: canSend({ ...state, hasContent: true, hasUploaded: true }),
      isEmpty: !hasContent && !edit,
      sendAgain(unsent) {
        const { message, sentAt } = unsent;
        report.unsent.getState().remove(unsent);
        deliver(message, { sentAt, press: atPress() });
      },
      takeBack(unsent) {
        report.unsent.getState().takeBack(unsent);
        // An edit comes back as an ordinary text, because there may be newer answers by now.
        setWords(unsent.message.content);
        attachments.putBack((unsent.message.assets ?? []).map(pickedItemOf));
      },
      focus: () => textArea?.focus(),
    },
  );
  function deliver(message: ChatSend, again?: MessageDelivery['again']): void {
    // The box is already empty. So until the list of unsent messages has the text, this is what warns before it is lost.
    if (onSend) void pageUnsavedWork.untilSaved(deliverMessage(message, { place, onSend, report, again }));
  }

  const button = sendButtonOf({
    sending,
    online,
    isAiConversation: props.ai !== undefined,
    stoppable: ai.stoppable ?? true,
    workStop: ai.workStop,
    hasContent,
    justSent: stopHold.isHeld,
  });
  const notice = hasContent && !online ? <p role="status">{OFFLINE_SEND_NOTICE}</p> : ai.notice;
  // 送出 takes the place of 中止回覆. A press on that just when the reply ends must not send the next message.
  const isMeantToStop = useJustShown(button.stops);

  function onKeyDown(event: KeyboardEvent): void {
    if (sendsOnKey(event.nativeEvent, chatDisplaySettingsStore.getState().sendMethod, palette.isOpen)) {
      event.preventDefault();
      // The key may be held down since it picked an item in the menu, or opened this conversation.
      if (!event.repeat) send();
    } else {
      palette.onKeyDown(event);
    }
  }

  return (
    <>
      <div
        ref={setFrame}
        data-test="send-box"
        className="relative rounded-lg border border-edge bg-surface-3 outline-primary [anchor-name:--under-toasts] has-[textarea:focus]:border-primary has-[textarea:focus]:outline-1"
      >
        {edit && (
          <EditLine original={edit.original} isOutdated={ai.editIsOutdated ?? false} onCancel={edit.cancel} />
        )}
        <SendBoxAttachmentStrip
          items={attachments.items}
          error={attachments.error}
          onRemove={isSubmitting ? undefined : attachments.remove}
        />
        <div className="pt-3">
          <textarea
            ref={setTextArea}
            aria-label="輸入訊息"
            {...palette.aria}
            placeholder="輸入訊息..."
            rows={1}
            value={words}
            readOnly={isSubmitting}
            onChange={({ target }) => {
              setWords(target.value);
              palette.onTyped();
              if (target.value === '') edit?.emptied();
            }}
            onSelect={palette.onCaretMoved}
            onBlur={palette.close}
            onKeyDown={onKeyDown}
            onPaste={attaching.handlePaste}
            className="block field-sizing-content max-h-[150px] w-full resize-none bg-transparent px-3.5 text-read text-ink outline-none"
          />
        </div>
        <div className="flex items-center gap-1 p-2" onMouseDown={keepFocusInText}>
          <SendBoxAttachButton
            sending={props.ai !== undefined && sending}
            room={attaching.room}
            blockedBy={attachBlockedBy}
            onAttach={() => {
              // The picker returns the focus to where it was. If that were the paperclip, Enter would open the picker
              // again.
              textArea?.focus();
              void attaching.attachFromPicker();
            }}
          />
          {ai.leading}
          <div className="ml-auto flex items-center gap-1">
            {ai.speech?.(atCaret)}
            <SendControl
              {...button}
              canSend={submitBox.canSend && !isMeantToStop}
              isBusy={sending || isSubmitting || (hasContent && !state.isReady && !props.hasFailed)}
              onSend={send}
              onStop={ai.onStop}
              onStopped={() => textArea?.focus()}
              menu={props.sendMenu}
              box={submitBox}
            />
          </div>
        </div>
        {notice && (
          <div data-test="send-box-notice" className="px-3.5 pb-2 text-xs text-muted empty:hidden">
            {notice}
          </div>
        )}
        {palette.menu}
      </div>
      {attaching.pickerBox}
      {/* What is written into the box during a `submit` would be removed with the submitted message. */}
      {(isSubmitting ? [] : props.takesOver)?.map((from) => (
        <MessageTakeover
          key={from}
          from={from}
          to={place}
          onWords={(waiting) => {
            // What the person is typing stays last, so that they can go on.
            const isTyping = textArea !== null && document.activeElement === textArea;
            setWords((typed) => (isTyping ? [waiting, typed] : [typed, waiting]).filter(Boolean).join('\n'));
            setTakenOver((count) => count + 1);
          }}
          onAttachments={attachments.putBack}
        />
      ))}
    </>
  );
}
