/*
 * Shows the link to a conversation and a checkbox that decides whether others can read it. The
 * checkbox starts from the conversation's own state, and `usePublicBox` then holds its value, the
 * running save and the error. A change goes through `toggle` to `saveOpenConversationPublic`,
 * which gets the chat stores and the id of the conversation.
 */
import {
  aiConversationSharePath,
  isSharedPublicly,
} from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { SHARE_TAB_WORDS } from '@velmora/core/sharing/share-words';
import { useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { saveOpenConversationPublic } from '@velmora/hooks/ai-agent/chat/sends/save-open-conversation-public';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { usePublicBox } from '@velmora/hooks/sharing/use-public-box';
import { CheckboxWithNote } from '@velmora/ui/form/choices/checkbox-with-note';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ShareLink } from '../../sharing/share-link';

export const SHARE_DIALOG_WORDS = {
  title: '分享對話',
  publicNote: '任何拿到連結的人都能閱讀這段對話。',
  privateNote: '目前別人打不開這個連結。勾選之後，任何拿到連結的人都能閱讀這段對話。',
};

/** Must close when another conversation opens, because it always saves to the conversation of its first render. */
export function ShareModal({ conversation, onClose }: { conversation: Conversation; onClose(): void }) {
  const { parts, chat } = useAiChatStores();
  const address = useSitePages().address(aiConversationSharePath(conversation.id));
  const { value, saving, error, toggle } = usePublicBox(isSharedPublicly(conversation), (isPublic) =>
    saveOpenConversationPublic(parts, chat, conversation.id, isPublic),
  );

  // The note under the checkbox follows `value`, so its text and the check mark change together.
  // The checkbox is disabled during a save, so a second change can't start from it before the
  // first has ended.
  return (
    <ModalShell title={SHARE_DIALOG_WORDS.title} onClose={onClose}>
      <div className="flex flex-col gap-4">
        <Label label={SHARE_TAB_WORDS.externalLink}>
          <ShareLink link={new URL(address, location.href).href} />
        </Label>
        <CheckboxWithNote
          title={SHARE_TAB_WORDS.public}
          note={value ? SHARE_DIALOG_WORDS.publicNote : SHARE_DIALOG_WORDS.privateNote}
          data-test="share-public"
          checked={value}
          disabled={saving}
          onCheckedChange={(isPublic) => void toggle(isPublic)}
        />
        {error && (
          <StatusText role="alert" tone="error" data-test="share-public-error">
            {error}
          </StatusText>
        )}
      </div>
    </ModalShell>
  );
}
