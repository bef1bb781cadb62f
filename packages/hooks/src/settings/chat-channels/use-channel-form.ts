/*
 * Runs the form for a new or an existing chat channel. The draft starts from the channel or from
 * the available options, and each edit goes through `set`. `submit` turns the draft into a create
 * or a change payload and sends it through `useDialogSave`, which receives the handlers for
 * closing and for a late refusal.
 */
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { PRIVATE_PLACE } from '@velmora/core/permission/permission-answer';
import {
  canSaveChannel,
  channelChangePayloadOf,
  type ChannelDraft,
  channelDraftOf,
  newChannelPayloadOf,
} from '@velmora/core/settings/chat-channels/channel-draft';
import {
  type ChannelPlacesAnswer,
  type ChatChannelRecord,
  readChannel,
} from '@velmora/core/settings/chat-channels/channel-requests';
import { lateRefusalOf, SAVE_FAILED } from '@velmora/core/settings/settings-words';
import { useState } from 'react';
import { useDialogSave } from '../../form/use-dialog-save';
import { useHttpClient } from '../../http/http-client-context';
import { type ChannelSave, useChannelSave } from './use-channel-save';

export interface EditedChannel {
  channel: ChatChannelRecord;
  address: string;
}

export interface ChannelFormInput {
  /** Null for a new channel. */
  editing: EditedChannel | null;
  places: ChannelPlacesAnswer;
  onClose(): void;
  /** Called if a save is refused after the form was closed. */
  onRefusedLate?(words: string): void;
}

/** The form of a chat channel. Mount it again for another channel. */
export function useChannelForm({ editing, places, onClose, onRefusedLate }: ChannelFormInput) {
  const { data: placeOptions, channel_types: typeOptions, webhooks } = places;
  // The draft as it was at the start. It stays fixed, even if `editing` or `places` change,
  // because `unsaved` and the change payload compare against it.
  const [opened] = useState(() => channelDraftOf(editing?.channel ?? null, typeOptions, placeOptions));
  const [draft, setDraft] = useState(opened);
  const http = useHttpClient();
  const { mutateAsync } = useChannelSave();
  const wordsOf = (refusal: unknown) => errorMessage(refusal, SAVE_FAILED);
  const { saving, refusal, save } = useDialogSave({
    onClose,
    // A late refusal names the channel by its draft name, since the form is no longer there to
    // show which one failed.
    onRefusedLate: (late) => onRefusedLate?.(lateRefusalOf(draft.name, wordsOf(late))),
  });
  const set = (change: Partial<ChannelDraft>) => {
    // Edits during a save are dropped, so the draft keeps matching what was sent.
    if (!saving) setDraft((held) => ({ ...held, ...change }));
  };
  // Undefined for a private channel, and also if the project is not among the options;
  // `roleOptions` is then empty.
  const place = placeOptions.find(({ project_id }) => project_id === draft.projectId);
  const isPrivate = draft.projectId === null;
  const maySave = !saving && canSaveChannel(draft);

  // Only handed over in the editing branch of `saveOf`, so `editing` is not null here. It is
  // passed as a function, so nothing is read while the payload is set up.
  const readNewest = () => readChannel(http, editing!.address);
  const saveOf = (): ChannelSave =>
    editing
      ? { address: editing.address, payload: channelChangePayloadOf(draft, opened, readNewest) }
      : { address: null, payload: newChannelPayloadOf(draft) };

  return {
    draft,
    unsaved: !holdsSameData(draft, opened),
    set,
    /** `value` is that of an option: `PRIVATE_PLACE` or the id of a project. */
    pickPlace: (value: string) => set({ projectId: value === PRIVATE_PLACE ? null : value, roleIds: [] }),
    isEdit: editing !== null,
    channel: editing?.channel ?? null,
    isPrivate,
    place,
    placeOptions,
    typeOptions,
    // A type that is missing from the options is shown by its raw value.
    typeLabel: (value: string) => typeOptions.find((type) => type.value === value)?.label ?? value,
    roleOptions: isPrivate ? [] : (place?.roles ?? []),
    webhook: webhooks[draft.type] ?? '',
    maySave,
    saving,
    saveError: refusal ? wordsOf(refusal) : '',
    submit() {
      // The check is repeated here because `submit` can be called without the button.
      if (maySave) void save(() => mutateAsync(saveOf()));
    },
  };
}
