import { isTaskConversation, openConversationRow } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { RequestOutcome } from '@velmora/core/http/request-outcome';
import { saveTaskModelChoice } from '@velmora/core/ai-agent/requests/task-requests';
import { exactPick, pickFromValue } from '@velmora/core/ai-agent/send-box/menu-pick';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { AiChatStores } from '../ai-chat-context';

// A Task Conversation uses the model and Thinking Level that are saved in its row. Elsewhere they are the person's own
// picks, which the device remembers and which are sent with each message.

export const TASK_SETTINGS_FAILED = '無法儲存這個設定，請稍後再試';

type Stores = Pick<AiChatStores, 'parts' | 'chat' | 'list'>;

interface TaskSettingsChoice {
  model?: string | null;
  thinking_level?: string | null;
}

/** Returns why the choice was not saved, in words for the person. Null if it was. */
export async function chooseModel(stores: Stores, model: string): Promise<string | null> {
  if (isTaskConversation(openRowOf(stores))) return refusalOf(await saveTaskSettings(stores, { model }));
  stores.chat.getState().pickModel(pickFromValue(model));
  return null;
}

/** Returns why the choice was not saved, in words for the person. Null if it was. */
export async function chooseThinkingLevel(stores: Stores, level: string): Promise<string | null> {
  if (isTaskConversation(openRowOf(stores))) {
    return refusalOf(await saveTaskSettings(stores, { thinking_level: level }));
  }
  stores.chat.getState().pickThinkingLevel(pickFromValue(level));
  return null;
}

/** Shows the choice at once, and reverts it if it cannot be saved. */
export async function saveTaskSettings(
  stores: Stores,
  choice: { model?: string; thinking_level?: string },
): Promise<RequestOutcome<Conversation>> {
  const row = openRowOf(stores);
  if (!row || !stores.chat.getState().online) return { ok: false, refusal: null };

  show(stores, choice);
  const saved = await saveTaskModelChoice(stores.parts.http, row.id, choice);
  const open = openRowOf(stores);
  if (!saved.ok && open?.id === row.id) show(stores, open);
  return saved;
}

/** Shows the saved settings of the open Task Conversation in the send box. Returns the function that stops it. */
export function followTaskConversationSettings(stores: Stores): () => void {
  const { chat, list } = stores;
  let shown: string | null = null;

  function follow(): void {
    const row = openRowOf(stores);
    const task = isTaskConversation(row) ? row : null;
    // When the Agent changes, the model pick is reset, so the settings of the row must be shown again.
    const settings =
      task && [task.id, task.model, task.thinking_level, chat.getState().selectedAgent].join(' ');
    if (settings === shown) return;
    shown = settings;
    if (task) show(stores, task);
    else chat.getState().restoreRememberedPicks();
  }

  follow();
  const stops = [chat.subscribe(follow), list.subscribe(follow)];
  return () => stops.forEach((stop) => stop());
}

function openRowOf({ chat, list }: Stores): Conversation | null {
  return openConversationRow(chat.getState().activeConversation, list.getState().conversations);
}

function show({ chat }: Stores, { model, thinking_level: level }: TaskSettingsChoice): void {
  chat.getState().showPicks({
    model: model ? exactPick(model) : undefined,
    thinkingLevel: level ? exactPick(level) : undefined,
  });
}

function refusalOf(outcome: RequestOutcome<unknown>): string | null {
  return outcome.ok ? null : (outcome.refusal ?? TASK_SETTINGS_FAILED);
}
