/*
 * Edits the name, members, admins and workflows of a group. The fields start from a snapshot taken
 * when the dialog opened, and that snapshot also decides whether there is anything unsaved. On
 * submit, the group is read again and the edits are combined with the newest state before they go
 * to saveChannel. The member list and the admin menu share one people picker, and each field
 * reports back whole id lists.
 */
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import {
  channelAdminIds,
  channelMemberIds,
  channelTitleToSave,
  channelWorkflowIds,
  maySaveChannel,
  sameIds,
} from '@velmora/core/conversation/channel-editing';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { peopleOf, workflowMembersOf } from '@velmora/core/conversation/participants';
import { readConversation } from '@velmora/core/conversation/requests/conversation-requests';
import { mergedList } from '@velmora/core/form/merged-list';
import { failedWords } from '@velmora/core/http/failure-lines';
import { saveChannel } from '@velmora/hooks/conversation/flows/save-channel';
import {
  useParticipantPicker,
  useWorkflowCandidatePicker,
} from '@velmora/hooks/conversation/pickers/use-pickers';
import { useConversationChatStores } from '@velmora/hooks/conversation/visit/conversation-chat-context';
import { useDialogSave } from '@velmora/hooks/form/use-dialog-save';
import { Button } from '@velmora/ui/button/button';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useId, useState } from 'react';
import { ChannelAdminMenu } from './channel-admin-menu';
import { ChannelWorkflowsField } from './channel-workflows-field';
import { ParticipantSelector } from './participant-selector';

/**
 * The fallback wording for both ways a failure is shown, in the footer and as a toast.
 */
const NOT_SAVED = '無法儲存頻道，請稍後再試';

export interface EditChannelModalProps {
  /** The fields show the group as it was when the dialog opened. A save changes the current group. */
  conversation: Conversation;
  onClose: () => void;
}

export function EditChannelModal({ conversation, onClose }: EditChannelModalProps) {
  const { parts, chat } = useConversationChatStores();
  // There is no setter, so this stays the conversation of the first render even when the prop
  // changes later. The merge on save needs it as the fixed starting point.
  const [group] = useState(conversation);
  const [title, setTitle] = useState(group.title ?? '');
  // Passed as a function so that the ids are worked out on the first render only.
  const [memberIds, setMemberIds] = useState(() => channelMemberIds(group));
  const [adminIds, setAdminIds] = useState(() => channelAdminIds(group));
  const [workflowIds, setWorkflowIds] = useState(() => channelWorkflowIds(group));

  const people = useParticipantPicker(parts, memberIds);
  const workflows = useWorkflowCandidatePicker(parts, group.id);
  const tell = useRefusalToast();
  // The hook's save is renamed to send, because the save below is the work that it is given to
  // run.
  const {
    saving,
    refusal,
    save: send,
  } = useDialogSave({
    onClose,
    // A refusal that arrives here is told in a toast instead of the footer line.
    onRefusedLate: (late) => tell(failedWords(late, NOT_SAVED)),
  });
  const titleId = useId();
  // Ties the submit button to the form by id, because the button sits in the footer, outside the
  // form element.
  const formId = useId();

  // Compares with the snapshot and not with the prop, so a change by someone else does not mark
  // this dialog as unsaved. Taking back an edit by hand makes it false again.
  const isChanged =
    title !== (group.title ?? '') ||
    !sameIds(memberIds, channelMemberIds(group)) ||
    !sameIds(adminIds, channelAdminIds(group)) ||
    !sameIds(workflowIds, channelWorkflowIds(group));
  // A save sends whole lists, so it would undo what another admin has changed meanwhile. That may not have synced yet.
  const readChanges = async () => {
    // Falls back to the conversation prop, which may be newer than the snapshot, when the read
    // gives null or undefined.
    const newest = (await readConversation(parts.http, group.id, conversation)) ?? conversation;
    // Three lists are needed to tell the edits apart. With before [a, b], changed [a, b, c] and
    // newest [a, b, d], they show that c was added here and d elsewhere. The parameter named group
    // hides the snapshot only inside the type of idsOf.
    const withOthersChanges = (idsOf: (group: Conversation) => string[], changed: readonly string[]) =>
      mergedList({ before: idsOf(group), changed, newest: idsOf(newest) }, String);
    // A field that was not touched takes the newest value, or undefined for the workflows. An
    // edited admin list is sent as picked and not merged, because the menu replaces it with a
    // single id.
    return {
      title: channelTitleToSave(title === (group.title ?? '') ? (newest.title ?? '') : title),
      participantIds: withOthersChanges(channelMemberIds, memberIds),
      adminIds: sameIds(adminIds, channelAdminIds(group)) ? channelAdminIds(newest) : adminIds,
      workflowIds: sameIds(workflowIds, channelWorkflowIds(group))
        ? undefined
        : withOthersChanges(channelWorkflowIds, workflowIds),
    };
  };
  // Hands over the function and not its result, so the group is not read before saveChannel asks
  // for the changes.
  const save = () => saveChannel(parts, chat, group.id, readChanges);

  return (
    <ModalShell
      title="編輯頻道"
      widthClass="max-w-md"
      bodyClass="space-y-4 p-4"
      closesOnBackdrop
      unsaved={isChanged}
      onClose={onClose}
      saving={saving}
      footer={
        <>
          <SubmitFailure words={refusal ? failedWords(refusal, NOT_SAVED) : null} />
          <Button variant="quiet" onClick={() => onClose()}>
            取消
          </Button>
          <Button type="submit" form={formId} disabled={saving || !maySaveChannel(memberIds, adminIds)}>
            儲存
          </Button>
        </>
      }
    >
      <form
        id={formId}
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          void send(save);
        }}
      >
        <Label label="頻道名稱" htmlFor={titleId}>
          <TextInput
            id={titleId}
            placeholder="輸入頻道名稱..."
            value={title}
            onChange={(words) => setTitle(String(words))}
          />
          <StatusText size="xs">留空將自動顯示參與者名稱</StatusText>
        </Label>
      </form>
      <ParticipantSelector
        picker={people}
        label="頻道成員"
        value={memberIds}
        adminIds={adminIds}
        onChange={setMemberIds}
      />
      <ChannelAdminMenu
        picker={people}
        people={peopleOf(group).map(({ participant }) => participant)}
        memberIds={memberIds}
        adminIds={adminIds}
        onPick={(id) => setAdminIds([id])}
      />
      <ChannelWorkflowsField
        picker={workflows}
        value={workflowIds}
        memberNames={workflowNamesOf(group)}
        onChange={setWorkflowIds}
      />
    </ModalShell>
  );
}

/**
 * Built from the snapshot, so a workflow that is removed and added again in this dialog keeps its
 * name even when the search does not find it.
 */
function workflowNamesOf(group: Conversation): Map<string, string> {
  return new Map(workflowMembersOf(group).map((member) => [member.participant_id, member.participant.name]));
}

/** Shown in the footer, which is visible however far the dialog is scrolled. */
function SubmitFailure({ words }: { words: string | null }) {
  // Null, like an empty string, draws no alert at all.
  return (
    words && (
      <StatusText role="alert" tone="error" className="mr-auto">
        {words}
      </StatusText>
    )
  );
}
