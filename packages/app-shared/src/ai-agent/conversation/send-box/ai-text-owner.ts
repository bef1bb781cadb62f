import type { WorkFolder } from '@velmora/core/ai-agent/environments/work-folder';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { getDisplayTitle } from '@velmora/core/conversation/display-title';
import { readAiConversationById } from '@velmora/sync/ai-agent/ai-conversation-reads';
import { readWorkFolders } from '@velmora/sync/ai-agent/work-folder-reads';
import type { TextOwner } from '../../../conversation/send-box/lost-places';

/** In the Coding App, a draft belongs to its Environment. In the AI agent, nobody else can delete the draft. */
export function aiTextOwner(
  open: Conversation | null,
  draftFolder: Pick<WorkFolder, 'id' | 'name'> | null,
): TextOwner | null {
  if (open) return conversationOwner(open);
  return draftFolder && environmentOwner(draftFolder);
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

export const environmentOwner = ({ id, name }: Pick<WorkFolder, 'id' | 'name'>): TextOwner => ({
  id,
  async whyGone(queries) {
    const { folders } = await readWorkFolders(queries);
    return folders.some((folder) => folder.id === id) ? null : `環境「${name}」已經刪除`;
  },
});
