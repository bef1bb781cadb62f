/*
 * Fits the shared permission window to a chat channel by giving it the title, notes and move of a
 * channel. Loading and saving are left to `PermissionWindow`.
 */
import { PermissionWindow } from '@velmora/app-shared/permission/permission-window';
import { channelMove } from '@velmora/core/settings/chat-channels/channel-move';
import {
  CHANNEL_GRANT_LIST_EMPTY,
  CHANNEL_PLACE_NOTE,
  channelPermissionTitle,
} from '@velmora/core/settings/chat-channels/channel-words';

export interface ChannelPermissionWindowProps {
  address: string;
  name: string;
  /** How many chats are moved together with the channel. */
  customerChats: number;
  /**
   * Like `address` and `onClose`, handed on unchanged through the spread.
   */
  onSaved(): void;
  onClose(): void;
}

/**
 * `takesPeople` is off, so a channel is not granted to people. The tab test finds workflows as the
 * type on offer.
 */
export function ChannelPermissionWindow({ name, customerChats, ...window }: ChannelPermissionWindowProps) {
  return (
    <PermissionWindow
      {...window}
      title={channelPermissionTitle(name)}
      testName="chat-channel-permissions"
      emptyNote={CHANNEL_GRANT_LIST_EMPTY}
      placeNote={CHANNEL_PLACE_NOTE}
      takesPeople={false}
      move={channelMove(customerChats)}
    />
  );
}
