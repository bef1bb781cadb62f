import type { Site } from '../../kit/site';
import { addPerson, ownParticipant } from '../conversation/participants';
import { type ConversationRow, metadataOf, metadataWith } from '../conversation/rows';
import type { ChatChannelRow } from './channel-kind';

export interface CustomerMessage {
  platform: 'line' | 'facebook' | 'instagram';
  customerId: string;
  /** The platform's id of the message. It is the same if the platform sends the message again. */
  messageId: string;
  text: string;
}

export const chatsOf = ({ tables }: Site, { id }: ChatChannelRow): ConversationRow[] =>
  tables.chat_conversations.where({ external_channel_id: id });

/** Adds a customer's message to their chat. The first message creates the chat. */
export function receiveMessage(site: Site, channel: ChatChannelRow, message: CustomerMessage): void {
  const { platform, customerId, messageId, text } = message;
  const chat =
    chatsOf(site, channel).find(
      (row) => row.external_platform === platform && metadataOf(row).external_customer_id === customerId,
    ) ?? beginChat(site, channel, message);
  addNewReaders(site, channel, chat.id);
  const isKnown = site.tables.chat_messages
    .where({ conversation_id: chat.id })
    .some((row) => metadataOf(row).external_message_id === messageId);
  if (isKnown) return;
  site.services.chat.post({
    conversationId: chat.id,
    senderType: platform,
    senderId: `customer-${chat.id}`,
    content: text,
    metadata: { external_message_id: messageId },
  });
}

/** Changes who reads the channel's chats, after the channel got another project or owner. */
export function moveChatsWithChannel(site: Site, before: ChatChannelRow, after: ChatChannelRow): void {
  const { tables } = site;
  const isMoved = before.projectId !== after.projectId;
  const formerIds = readerIdsOf(site, before);
  const readerIds = readerIdsOf(site, after);
  for (const chat of chatsOf(site, after)) {
    if (isMoved)
      tables.chat_conversations.patch(chat.id, {
        project_id: after.projectId,
        metadata: metadataWith(chat, { external_managers: undefined }),
        updated_at: site.time(),
      });
    for (const id of formerIds.filter((former) => !readerIds.includes(former))) {
      const left = ownParticipant(tables, id, chat.id);
      if (left) tables.chat_conversation_participants.remove(left.id);
    }
    for (const id of readerIds.filter((reader) => !formerIds.includes(reader)))
      addPerson(site, chat.id, tables.people.get(id)!);
  }
}

/** Updates the channel's name in its chats, which show it beside the customer. */
export function renameInChats(site: Site, channel: ChatChannelRow): void {
  for (const chat of chatsOf(site, channel))
    site.tables.chat_conversations.patch(chat.id, {
      metadata: metadataWith(chat, { external_channel_name: channel.name }),
      updated_at: site.time(),
    });
}

/** The people who read the chats of a channel: the members of its project, or the owner of a private channel. */
const readerIdsOf = ({ tables }: Site, { projectId, ownerId }: ChatChannelRow): string[] =>
  projectId === null ? [ownerId] : tables.projectMembers.where({ projectId }).map(({ personId }) => personId);

function beginChat(
  site: Site,
  channel: ChatChannelRow,
  { platform, customerId }: CustomerMessage,
): ConversationRow {
  const { tables } = site;
  // The site asks no platform for the customer's name.
  const name = `客戶 ${customerId.slice(-4)}`;
  const time = site.time();
  const chat = tables.chat_conversations.add({
    type: 'external',
    is_group: 0,
    creator_id: channel.ownerId,
    title: name,
    external_platform: platform,
    external_channel_id: channel.id,
    project_id: channel.projectId,
    metadata: JSON.stringify({
      external_channel_name: channel.name,
      external_customer_id: customerId,
      external_user: { name },
    }),
    created_at: time,
    updated_at: time,
  });
  tables.platformProfiles.put({ id: chat.id, name, pictureFileId: null, error: null });
  return chat;
}

/** Adds people to the chat who have joined the project since its last message. */
function addNewReaders(site: Site, channel: ChatChannelRow, chatId: string): void {
  const { tables } = site;
  for (const id of readerIdsOf(site, channel)) {
    if (ownParticipant(tables, id, chatId)) continue;
    const reader = addPerson(site, chatId, tables.people.get(id)!);
    // The message that has just arrived is unread for them.
    tables.chat_conversation_participants.patch(reader.id, { last_read_at: site.ago(1) });
  }
}
