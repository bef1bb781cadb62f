/*
 * Renders the form for scheduled work that does not exist yet, with a conversation select as its
 * first field. The values, the chosen conversation and the saving all belong to the caller; this
 * code adds the heading and the settings that are fixed for new work.
 */
import type { ScheduledWorkConversation } from '@velmora/core/ai-agent/scheduled-work/own-scheduled-work';
import {
  CONVERSATION_FIELD_LABEL,
  NEW_SCHEDULED_WORK,
  NO_CONVERSATION_TO_WRITE_INTO,
  PICK_A_CONVERSATION,
  UNTITLED_CONVERSATION,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';

import { ScheduledWorkForm, type ScheduledWorkFormProps } from './scheduled-work-form';

interface ConversationFieldProps {
  conversations: readonly ScheduledWorkConversation[];
  /**
   * Tells an empty list from one that has not arrived, since `conversations` is an array in both
   * cases.
   */
  conversationsLoaded: boolean;
  /** Empty while none is picked. */
  conversationId: string;
  onPickConversation(id: string): void;
}

/**
 * `wholeWork`, `saved`, `saveLabel` and `leadingField` are not accepted from the caller, because
 * the component sets them itself.
 */
export type NewScheduledWorkProps = ConversationFieldProps &
  Pick<ScheduledWorkFormProps, 'form' | 'changed' | 'saving' | 'refusal' | 'blockedBy' | 'onSet' | 'onSave'>;

/**
 * The fixed settings follow the spread, so they win over props of the same name. `wholeWork` keeps
 * the request and the schedule editable, and `saved={false}` keeps the form's status line empty.
 */
export function NewScheduledWork(props: NewScheduledWorkProps) {
  return (
    <div data-test="new-scheduled-work" className="flex flex-col gap-6">
      <h3 className="text-xl font-semibold">{NEW_SCHEDULED_WORK}</h3>
      <ScheduledWorkForm
        {...props}
        wholeWork
        saved={false}
        saveLabel={NEW_SCHEDULED_WORK}
        leadingField={<ConversationField {...props} />}
      />
    </div>
  );
}

const FIELD_ID = 'scheduled-work-conversation';

function ConversationField({
  conversations,
  conversationsLoaded,
  conversationId,
  onPickConversation,
}: ConversationFieldProps) {
  // Until the list has loaded, an empty array falls through to the select, which then has no
  // options. The text that there is no conversation would be premature at that point.
  if (conversationsLoaded && conversations.length === 0) {
    return (
      <Label label={CONVERSATION_FIELD_LABEL}>
        <StatusText data-test="scheduled-work-no-conversation">{NO_CONVERSATION_TO_WRITE_INTO}</StatusText>
      </Label>
    );
  }

  return (
    <Label label={CONVERSATION_FIELD_LABEL} htmlFor={FIELD_ID}>
      <SelectGroup
        id={FIELD_ID}
        options={conversations.map(({ id, title }) => ({ value: id, label: title || UNTITLED_CONVERSATION }))}
        value={conversationId || null}
        placeholder={PICK_A_CONVERSATION}
        onChange={(id) => onPickConversation(String(id ?? ''))}
      />
    </Label>
  );
}
