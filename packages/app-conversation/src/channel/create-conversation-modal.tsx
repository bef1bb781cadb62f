/*
 * Lets the person pick a kind of chat, its people and, for a group, a name, and hands the result
 * to onCreate. The kind and the ticked ids live in one choice value, which changes only through
 * the helper functions of the core package. The participant list and the picker both work from the
 * ids in that choice. Creating the chat and closing the dialog are left to the parent.
 */
import { rowsOf } from '@velmora/core/async/read';
import {
  mayCreateChat,
  NEW_CHAT_KINDS,
  NEW_CHAT_START,
  withKindPicked,
  withPeopleTicked,
  type NewChatKind,
} from '@velmora/core/conversation/new-chat-choice';
import { lastAct } from '@velmora/core/web/press/at-press';
import type { NewInternalChat } from '@velmora/hooks/conversation/flows/create-internal-conversation';
import { useParticipantPicker } from '@velmora/hooks/conversation/pickers/use-pickers';
import { useConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { openToWrite } from '@velmora/hooks/shared/open-to-write';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import { ParticipantSelector } from './participant-selector';

/**
 * The Record type makes the compiler ask for a word when a new kind is added.
 */
const KIND_WORDS: Record<NewChatKind, string> = { 'one-on-one': '一對一', group: '群組' };
const KIND_OPTIONS = NEW_CHAT_KINDS.map((value) => ({ value, label: KIND_WORDS[value] }));

export interface CreateConversationModalProps {
  /** Must close the dialog. */
  onCreate: (chat: NewInternalChat) => void;
  onClose: () => void;
}

export function CreateConversationModal({ onCreate, onClose }: CreateConversationModalProps) {
  // Kind and people are kept together because picking a kind and ticking people each work out a
  // whole new choice. The dialog counts as unsaved from two ids on: one id gives false, two give
  // true.
  const [choice, setChoice] = useState(NEW_CHAT_START);
  const [title, setTitle] = useState('');
  const picker = useParticipantPicker(useConversationChatStores().parts, choice.participantIds);

  const isGroup = choice.kind === 'group';
  // Reads the store at the moment of the call instead of subscribing, since names are needed only
  // when the chat is created. Someone who is not among the found rows gives undefined, which is
  // filtered out of the shown title.
  const nameOf = (id: string) => rowsOf(picker.getState().found).find((person) => person.id === id)?.name;
  // For a group without a title, people named A and B give the shown title A、B. A title typed
  // before switching to one-on-one stays in the state but does not become the shown title.
  const create = () =>
    onCreate({
      participantIds: choice.participantIds,
      isGroup,
      title,
      shownTitle:
        (isGroup && title) || choice.participantIds.map(nameOf).filter(Boolean).join('、') || '群組',
    });

  return (
    <ModalShell
      title="建立內部對話"
      widthClass="max-w-md"
      bodyClass="space-y-4 p-4"
      closesOnBackdrop
      unsaved={choice.participantIds.length > 1}
      onClose={onClose}
      footer={
        <>
          <Button variant="quiet" onClick={() => onClose()}>
            取消
          </Button>
          <Button data-test="create-conversation-submit" disabled={!mayCreateChat(choice)} onClick={create}>
            建立對話
          </Button>
        </>
      }
    >
      <RadioGroup
        aria-label="對話的種類"
        options={KIND_OPTIONS}
        value={choice.kind}
        onValueChange={(kind) => {
          // Wrapped in a function so that it can be handed to openToWrite: the name field exists
          // only once the kind is a group, so the change has to come before the focus.
          const pick = () => setChoice(withKindPicked(choice, kind as NewChatKind));
          // With the arrow keys, the person may be on the way to another kind, so the focus stays here.
          if (lastAct().isKey) pick();
          else openToWrite(pick, '[data-test="new-chat-name"]');
        }}
      />
      {isGroup && (
        <Label data-test="new-chat-name" label="頻道名稱" htmlFor="new-chat-title">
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
