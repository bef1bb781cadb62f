import type { Environment } from '@velmora/core/ai-agent/environments/environment';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import { readAiConversationById } from '@velmora/sync/ai-agent/ai-conversation-reads';
import { readEnvironments } from '@velmora/sync/ai-agent/environment-reads';
import type { TextOwner } from '../../../conversation/send-box/lost-places';

/** In the Coding App, a draft belongs to its Environment. In the AI agent, nobody else can delete the draft. */
export function aiTextOwner(
  open: Conversation | null,
  draftEnvironment: Pick<Environment, 'id' | 'name'> | null,
): TextOwner | null {
  if (open) return conversationOwner(open);
  return draftEnvironment && environmentOwner(draftEnvironment);
}

function conversationOwner(open: Conversation): TextOwner {
  // The site may name the conversation after it was opened, so the newest row is remembered for its title.
  let known = open;
  return {
    id: open.id,
    async whyGone(queries, personId) {
      const found = await readAiConversationById(queries, open.id);
      known = found ?? known;
      return found ? null : `「${getDisplayTitle(known, [], personId)}」已經刪除`;
    },
  };
}

export const environmentOwner = ({ id, name }: Pick<Environment, 'id' | 'name'>): TextOwner => ({
  id,
  async whyGone(queries) {
    const { environments } = await readEnvironments(queries);
    return environments.some((environment) => environment.id === id) ? null : `環境「${name}」已經刪除`;
  },
});
