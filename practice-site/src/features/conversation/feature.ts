/*
 * Assembles the conversation feature for the site: its routes, streams, chat service and seed
 * data, and the work that begins when the site starts. At the start it corrects stored file
 * addresses, sets the standing tasks going, such as the LINE queues and Scheduled Messages, and
 * offers the chats to the project code, so that leaving a project also takes a person out of its
 * chats.
 */
import { defineFeature } from '../../kit/feature';
import type { Site } from '../../kit/site';
import type { Table } from '../../kit/table';
import type { ProjectThings } from '../../shared/permission/project-things';
import { blockRoutes } from './block-routes';
import { createChatService } from './chat-service';
import { conversationRoutes } from './conversation-routes';
import { runLineQueues } from './customer-delivery';
import { customerRoutes } from './customer-routes';
import { letReadersSeeAssets } from './message-body';
import { messageRoutes } from './message-routes';
import { keepParticipantProfilesCurrent, ownParticipant } from './participants';
import { scheduledRoutes } from './scheduled-routes';
import { runScheduledMessages } from './scheduled-sending';
import { conversationSeed } from './seed/conversation-seed';
import { conversationStreams } from './streams';

/** Nobody owns a chat. A person who leaves the project is removed from its chats. */
const chatsOfProjects: ProjectThings = {
  kind: 'chat',
  label: '對話',
  ownedBy: () => [],
  handOver() {},
  afterLeaving({ tables }, projectId, personId) {
    for (const { id } of tables.chat_conversations.where({ project_id: projectId })) {
      const participant = ownParticipant(tables, personId, id);
      // The person may be in only some of the project's chats, so a chat without a row for them is
      // passed over.
      if (participant) tables.chat_conversation_participants.remove(participant.id);
    }
  },
};

export default defineFeature({
  routes: [...conversationRoutes, ...messageRoutes, ...customerRoutes, ...scheduledRoutes, ...blockRoutes],
  streams: conversationStreams,
  services: { chat: createChatService },
  seeds: { conversation: conversationSeed },
  start(site) {
    updateFileAddresses(site);
    keepParticipantProfilesCurrent(site);
    letReadersSeeAssets(site);
    runLineQueues(site);
    runScheduledMessages(site);
    site.services.projectThings.offer(chatsOfProjects);
  },
});

/**
 * The lookahead requires /media/ after the port but leaves it out of the match, so only the origin
 * is replaced and the path stays. The g flag covers metadata that names several files.
 */
const ORIGIN_OF_A_STORED_FILE = /http:\/\/[\w.]+:\d+(?=\/media\/)/g;

/**
 * Corrects the addresses of pictures and files in chat rows. They name the site's port, which may be another one when a
 * site starts again with its kept data.
 */
function updateFileAddresses({ tables, address }: Site): void {
  const rewrite = <Row extends { id: string }>(table: Table<Row>, column: keyof Row) => {
    for (const row of table.all()) {
      const text = row[column];
      // A row whose column holds no text, such as null, has no address to correct.
      if (typeof text !== 'string') continue;
      const current = text.replace(ORIGIN_OF_A_STORED_FILE, address);
      // Only a row whose text really changed is written, so a start at the same address writes
      // nothing.
      if (current !== text) table.put({ ...row, [column]: current });
    }
  };
  rewrite(tables.chat_conversations, 'metadata');
  rewrite(tables.chat_conversation_participants, 'participant_avatar_url');
  rewrite(tables.chat_messages, 'metadata');
  rewrite(tables.ai_messages, 'metadata');
  rewrite(tables.chat_scheduled_messages, 'metadata');
}
