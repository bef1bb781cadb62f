/*
 * Shows the table of chat channels and opens at most one dialog with it: the form for a new
 * channel, the form for an existing one, or the permission window. A row action arrives as a
 * RowCall, dialogOf translates it, and open stores the result as the dialog state. The edit form
 * needs two reads besides that state, the places and the channel, so an edit can be asked for
 * while no form is visible yet.
 */
import { ListTable } from '@velmora/app-shared/list-table/list-table';
import type { RowCall } from '@velmora/core/list-table/list-answer';
import { readOf } from '@velmora/core/async/read';
import { CHAT_CHANNEL_LIST_ADDRESS } from '@velmora/core/settings/chat-channels/channel-requests';
import {
  CHANNEL_NOT_READ,
  CHANNEL_PLACES_NOT_READ,
  CONNECT_CHANNEL_LABEL,
} from '@velmora/core/settings/chat-channels/channel-words';
import { textOrNull } from '@velmora/core/text/text-or-null';
import { stopWritingAhead, writeAhead } from '@velmora/core/web/write-ahead';
import { useChannel } from '@velmora/hooks/settings/chat-channels/use-channel';
import { useChannelPlaces } from '@velmora/hooks/settings/chat-channels/use-channel-places';
import { useReloadChannelList } from '@velmora/hooks/settings/chat-channels/use-channel-save';
import { Button } from '@velmora/ui/button/button';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useEffect, useState } from 'react';
import { ChannelFormModal } from './channel-form-modal';
import { ChannelPermissionWindow } from './channel-permission-window';

/**
 * One value describes what is open, so two dialogs cannot be open together. Each kind carries just
 * what its dialog needs.
 */
type OpenDialog =
  | { kind: 'new' }
  | { kind: 'edit'; address: string }
  | { kind: 'permissions'; address: string; name: string; customerChats: number };

/** The 聊天頻道 tab: the external accounts through which customers write. */
export function ChatChannelsTab() {
  const places = useChannelPlaces();
  const reloadList = useReloadChannelList();
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  // Null for a new channel and for the permission window as well. Only an edit asks useChannel for
  // a channel, and the edit form below is rendered on this value.
  const address = dialog?.kind === 'edit' ? dialog.address : null;
  const edited = useChannel(address);
  const close = () => setDialog(null);
  // The dependency is the time of the error and not a flag. If a repeated read fails too, the time
  // changes and the effect runs again, while a flag could look the same as before.
  useEffect(() => {
    if (edited.errorUpdatedAt > 0) stopWritingAhead();
  }, [edited.errorUpdatedAt]);

  function open(asked: OpenDialog): void {
    setDialog(asked);
    // The form opens once the channel is read.
    if (asked.kind === 'edit') writeAhead();
    // Pressing again after a failed read repeats it.
    const isSameChannel = asked.kind === 'edit' && asked.address === address;
    // The address here is still that of the dialog before this call, because setDialog takes
    // effect with the next render. If the edit of channel A failed and A is pressed again, the
    // address stays the same, so the new state alone would start no read. For channel B the
    // address changes and useChannel is given the new one.
    if (isSameChannel && edited.isError) void edited.refetch();
  }

  return (
    <div className="space-y-4">
      <div className="flex items-center justify-end gap-3">
        <ReadFailed read={readOf(edited, CHANNEL_NOT_READ)} />
        <Button disabled={!places.data} onClick={() => setDialog({ kind: 'new' })}>
          {CONNECT_CHANNEL_LABEL}
        </Button>
      </div>
      <ListTable
        address={CHAT_CHANNEL_LIST_ADDRESS}
        alsoNeeds={readOf(places, CHANNEL_PLACES_NOT_READ)}
        onAct={(call) => {
          // An action that dialogOf does not know gives null and leaves the current dialog as it
          // is.
          const asked = dialogOf(call);
          if (asked) open(asked);
        }}
      />
      {dialog?.kind === 'new' && places.data && (
        <ChannelFormModal editing={null} places={places.data} onClose={close} />
      )}
      {address !== null && places.data && edited.data && (
        <ChannelFormModal
          key={address}
          editing={{ channel: edited.data, address }}
          places={places.data}
          onClose={close}
        />
      )}
      {dialog?.kind === 'permissions' && (
        <ChannelPermissionWindow key={dialog.address} {...dialog} onSaved={reloadList} onClose={close} />
      )}
    </div>
  );
}

/**
 * The url of the row becomes the address of the channel for both kinds of dialog.
 */
function dialogOf({ key, url, values }: RowCall): OpenDialog | null {
  if (key === 'edit') return { kind: 'edit', address: url };
  if (key !== 'permissions') return null;
  // The values of a row are loosely typed, so they are converted here. A customer_chats of "3"
  // becomes 3, and a missing or null one becomes 0.
  return {
    kind: 'permissions',
    address: url,
    name: textOrNull(values.name) ?? '',
    customerChats: Number(values.customer_chats ?? 0),
  };
}
