/*
 * Lets the user choose the conversation for a piece of scheduled work, from a list that may still
 * be on its way. If the read counts as empty, a line of text replaces the select; otherwise the
 * select gets the read itself, with its rows mapped to options.
 */
import type { ScheduledWorkConversation } from '@velmora/core/ai-agent/scheduled-work/own-scheduled-work';
import {
  CONVERSATION_FIELD_LABEL,
  NO_CONVERSATION_TO_WRITE_INTO,
  PICK_A_CONVERSATION,
  UNTITLED_CONVERSATION,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { isReadEmpty, mapRead, type Read } from '@velmora/core/async/read';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { ReadLine } from '@velmora/ui/status/read-line';

export interface ConversationFieldProps {
  conversations: Read<readonly ScheduledWorkConversation[]>;
  /** Empty if none is chosen. */
  conversationId: string;
  /**
   * Gets an empty string when the select reports null.
   */
  onPickConversation(id: string): void;
}

const FIELD_ID = 'scheduled-work-conversation';

export function ConversationField({
  conversations,
  conversationId,
  onPickConversation,
}: ConversationFieldProps) {
  // No select is rendered here, so the label has no `htmlFor`.
  if (isReadEmpty(conversations)) {
    return (
      <Label label={CONVERSATION_FIELD_LABEL}>
        <ReadLine
          read={conversations}
          none={NO_CONVERSATION_TO_WRITE_INTO}
          data-test="scheduled-work-no-conversation"
        />
      </Label>
    );
  }

  // An empty `conversationId` is turned into null for the select, and null back into an empty
  // string on change. A row with id 'a1' and an empty title becomes the option 'a1' labelled
  // UNTITLED_CONVERSATION.
  return (
    <Label label={CONVERSATION_FIELD_LABEL} htmlFor={FIELD_ID}>
      <SelectGroup
        id={FIELD_ID}
        options={mapRead(conversations, (known) =>
          known.map(({ id, title }) => ({ value: id, label: title || UNTITLED_CONVERSATION })),
        )}
        value={conversationId || null}
        placeholder={PICK_A_CONVERSATION}
        onChange={(id) => onPickConversation(String(id ?? ''))}
      />
    </Label>
  );
}
