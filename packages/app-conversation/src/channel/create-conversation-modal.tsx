import {
  mayCreateChat,
  NEW_CHAT_KINDS,
  NEW_CHAT_START,
  withKindPicked,
  withPeopleTicked,
  type NewChatKind,
} from '@velmora/core/conversation/new-chat-choice';
import { useParticipantPicker } from '@velmora/hooks/conversation/pickers/use-pickers';
import { useConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { boxOfPlace, CHAT } from '@velmora/hooks/shared/open-to-write';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useRef, useState } from 'react';
import { ParticipantSelector } from './participant-selector';
import { SubmitFailure } from './submit-failure';
import { useDialogSubmit } from '@velmora/app-shared/question/use-dialog-submit';

const KIND_WORDS: Record<NewChatKind, string> = { 'one-on-one': '一對一', group: '群組' };
const KIND_OPTIONS = NEW_CHAT_KINDS.map((value) => ({ value, label: KIND_WORDS[value] }));

export interface NewInternalChat {
  participantIds: string[];
  isGroup: boolean;
  /** Set only for a group. It may be empty. */
  title?: string;
  /**
   * Identifies the request. It stays the same while the dialog is open, so that pressing again creates nothing twice.
   */
  clientKey: string;
}

export interface CreateConversationModalProps {
  onCreate: (chat: NewInternalChat) => Promise<void>;
  onClose: () => void;
}

export function CreateConversationModal({ onCreate, onClose }: CreateConversationModalProps) {
  const [choice, setChoice] = useState(NEW_CHAT_START);
  const [title, setTitle] = useState('');
  const [clientKey] = useState(() => crypto.randomUUID());
  const picker = useParticipantPicker(useConversationChatStores().environment, choice.participantIds);
  const { busy, failure, submit } = useDialogSubmit('無法建立對話，請稍後再試', onClose);

  const isGroup = choice.kind === 'group';
  const isMade = useRef(false);
  async function create(): Promise<void> {
    await onCreate({
      participantIds: [...choice.participantIds],
      isGroup,
      clientKey,
      ...(isGroup && { title }),
    });
    isMade.current = true;
  }

  return (
    <ModalShell
      title="建立內部對話"
      widthClass="max-w-md"
      bodyClass="space-y-4 p-4"
      closesOnBackdrop
      unsaved={choice.participantIds.length > 1}
      onClose={onClose}
      focusNext={() => (isMade.current ? boxOfPlace(CHAT) : null)}
      saving={busy}
      footer={
        <>
          <SubmitFailure words={failure} />
          <Button variant="quiet" onClick={() => onClose()}>
            取消
          </Button>
          <Button
            data-test="create-conversation-submit"
            disabled={busy || !mayCreateChat(choice)}
            onClick={() => void submit(create)}
          >
            建立對話
          </Button>
        </>
      }
    >
      <RadioGroup
        aria-label="對話的種類"
        options={KIND_OPTIONS}
        value={choice.kind}
        onValueChange={(kind) => setChoice(withKindPicked(choice, kind as NewChatKind))}
      />
      {isGroup && (
        <Label label="頻道名稱" htmlFor="new-chat-title">
          <TextInput
            id="new-chat-title"
            data-test="new-chat-title"
            maxLength={255}
            placeholder="可以空著"
            value={title}
            onChange={(words) => setTitle(String(words))}
          />
        </Label>
      )}
      <ParticipantSelector
        picker={picker}
        label="選擇參與者"
        value={choice.participantIds}
        onChange={(ids) => setChoice(withPeopleTicked(choice, ids))}
      />
    </ModalShell>
  );
}
