/*
 * Edits a message that waits to be sent, and keeps the changes local until they are saved. The
 * text and the ids of removed attachments live in state beside the unchanged `message` prop, and
 * what is shown is worked out from both. Saving sends them in one request through the store, and
 * `settle` reports the outcome. The dialog closes itself when the request was accepted, and after
 * a refusal it stays open with everything the person entered.
 */
import { ConversationIcon } from '@velmora/app-shared/conversation/conversation-icon';
import { cn } from '@velmora/core/look/cn';
import type { MessageAttachment, MessageMention } from '@velmora/core/conversation/message';
import type { ScheduledMessage } from '@velmora/core/conversation/scheduled/scheduled-message';
import { EDIT_SCHEDULED_TITLE } from '@velmora/core/conversation/scheduled/scheduled-words';
import { mentionsToSend } from '@velmora/core/conversation/screen/mention-candidates';
import { useScheduledMessages } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { Button } from '@velmora/ui/button/button';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import { useScheduledToasts } from './use-scheduled-toasts';

export interface EditScheduledMessageDialogProps {
  /**
   * The message as it was when the dialog opened. Changes are measured against it, so it must not
   * be swapped for a newer copy while the dialog is open.
   */
  message: ScheduledMessage;
  /** The members who can be mentioned. */
  candidates: readonly MessageMention[];
  onClose: () => void;
}

/** Changes the text and removes attachments. Nothing can be added. */
export function EditScheduledMessageDialog({
  message,
  candidates,
  onClose,
}: EditScheduledMessageDialogProps) {
  const edit = useScheduledMessages((state) => state.edit);
  // Follows the store, so a synced edit from another device shows up here although `message` stays
  // old. If the message is no longer in the store, the old text is used.
  const newestWords = useScheduledMessages(
    ({ messages }) => messages.find(({ id }) => id === message.id)?.content ?? message.content,
  );
  const { settle } = useScheduledToasts();
  const isMounted = useIsMounted();
  const [words, setWords] = useState(message.content);
  // Ids of removed attachments. They are hidden at once, but nothing is removed on the site before
  // the save.
  const [removePics, setRemovePics] = useState<MessageAttachment['id'][]>([]);
  const [removeFiles, setRemoveFiles] = useState<MessageAttachment['id'][]>([]);
  const [saving, setSaving] = useState(false);

  const content = words.trim();
  const pics = message.pics.filter(({ id }) => !removePics.includes(id));
  const files = message.files.filter(({ id }) => !removeFiles.includes(id));
  // Compares the untrimmed words, so a single added space counts as a change. Typing the old text
  // back makes it unchanged again, unless an attachment was removed.
  const isChanged = words !== message.content || removePics.length > 0 || removeFiles.length > 0;
  // A message may have no text as long as an attachment is left. With the words ' ' and one file
  // it can be saved; once that file is removed too, it cannot.
  const isEmpty = content === '' && pics.length === 0 && files.length === 0;

  async function save(): Promise<void> {
    setSaving(true);
    // Words that were not changed here may have been edited on another device meanwhile.
    const text = words === message.content ? newestWords : content;
    // Worked out from the text that is really sent, so that mentions match it also when the newest
    // words replace the old ones.
    const mentions = mentionsToSend(text, candidates);
    // The second argument is a function, so that it looks at the dialog when it is called and not
    // when the request starts. It gives the text for copying if the dialog is gone and the words
    // were changed here. While the dialog is open, the words are still in its text box.
    const isAccepted = await settle(
      edit(message.id, { content: text, mentions, removePics, removeFiles }),
      () => (isMounted() || words === message.content ? '' : text),
    );
    // Also reached after a refusal, so the person can try again.
    setSaving(false);
    // The person may have closed this dialog and started to edit another message.
    if (isAccepted && isMounted()) onClose();
  }

  return (
    <ModalShell
      title={EDIT_SCHEDULED_TITLE}
      bodyClass="flex flex-col gap-3 p-4 *:shrink-0"
      unsaved={isChanged}
      onClose={onClose}
      saving={saving}
      footer={
        <>
          <Button variant="quiet" onClick={() => onClose()}>
            取消
          </Button>
          <Button disabled={saving || !isChanged || isEmpty} onClick={() => void save()}>
            儲存
          </Button>
        </>
      }
    >
      <Textarea aria-label="訊息內容" rows={4} className="resize-y" value={words} onChange={setWords} />
      {pics.length > 0 && (
        <ul className="flex flex-wrap gap-3">
          {pics.map(({ id, name, url, thumb_url }) => (
            <li key={id} className="relative">
              <img
                src={thumb_url || url}
                alt={name}
                className="size-12 rounded-md border border-line object-cover"
              />
              <RemoveButton
                name={name}
                className="absolute -top-1.5 -right-1.5"
                onRemove={() => setRemovePics([...removePics, id])}
              />
            </li>
          ))}
        </ul>
      )}
      {files.length > 0 && (
        <ul className="space-y-1.5">
          {files.map(({ id, name }) => (
            <li key={id} className="flex items-center gap-2">
              <ConversationIcon name="document" className="text-muted" />
              <span className="truncate">{name}</span>
              <RemoveButton name={name} onRemove={() => setRemoveFiles([...removeFiles, id])} />
            </li>
          ))}
        </ul>
      )}
    </ModalShell>
  );
}

/**
 * The label contains the attachment's name, so that several of these buttons can be told apart by
 * a screen reader.
 */
function RemoveButton({
  name,
  className,
  onRemove,
}: {
  name: string;
  className?: string;
  onRemove: () => void;
}) {
  return (
    <button
      type="button"
      aria-label={`移除 ${name}`}
      className={cn(
        'grid size-5 shrink-0 cursor-pointer place-items-center rounded-full border border-edge bg-surface-2 text-muted transition-colors hover:text-danger-ink',
        className,
      )}
      onClick={() => onRemove()}
    >
      <ConversationIcon name="close" size="3" />
    </button>
  );
}
