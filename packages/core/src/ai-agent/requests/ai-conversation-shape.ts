import * as v from 'valibot';
import { conversationShape } from '../../conversation/requests/conversation-shapes';
import { idOrNull } from '../../http/endpoint';

const textOrNull = v.nullish(v.string(), null);

/** An AI conversation as the site sends it, both in responses and in a reply's stream. */
export const aiConversationShape = v.object({
  ...conversationShape.entries,
  visibility: v.fallback(v.picklist(['private', 'public']), 'private'),
  mode: v.fallback(v.picklist(['chat', 'task']), 'chat'),
  model: textOrNull,
  thinking_level: textOrNull,
  task_wake_at: textOrNull,
  task_awake_since: textOrNull,
  task_paused_reason: textOrNull,
  work_folder_id: idOrNull,
  is_coding: v.nullish(v.boolean(), false),
  browser_computer_id: idOrNull,
  source_conversation_id: idOrNull,
  continue_point_message_id: idOrNull,
});
