import type { ProjectThings } from '../../shared/permission/project-things';
import { ownParticipant } from './participants';

/** Nobody owns a chat. A person who leaves the project is removed from its chats. */
export const chatsOfProjects: ProjectThings = {
  kind: 'chat',
  label: '對話',
  ownedBy: () => [],
  handOver() {},
  afterLeaving({ tables }, projectId, personId) {
    for (const { id } of tables.chat_conversations.where({ project_id: projectId })) {
      const participant = ownParticipant(tables, personId, id);
      if (participant) tables.chat_conversation_participants.remove(participant.id);
    }
  },
};
