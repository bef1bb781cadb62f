import { isTaskConversation, openConversationRow } from '@velmora/core/ai-agent/conversation/ai-conversation';
import {
  type EnvironmentPick,
  mayUseTheDefaultEnvironment,
  readDefaultEnvironment,
} from '@velmora/core/ai-agent/environments/default-environment';
import { saveTaskEnvironment } from '@velmora/core/ai-agent/requests/task-requests';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { AiChatStores } from '../ai-chat-context';
import { conversationOnScreen } from '../store/conversation-slice';

export const ENVIRONMENT_PICK_FAILED = '無法選擇這個環境，請稍後再試';
export const DEFAULT_ENVIRONMENT_FAILED = '無法使用預設環境，請稍後再試';
export const ENVIRONMENT_NOT_CHANGED = '環境沒有換成，所以訊息未送出';

/** The conversation or draft to which a choice of Environment applies. */
export interface EnvironmentPickTarget {
  /** The id of the open conversation or of the draft. */
  key: string | null;
  /**
   * Only set in a Task Conversation, where the choice is saved on the site. Elsewhere it is used when a task begins.
   */
  taskRow: Conversation | null;
}

/**
 * The functions apply to the conversation that is open when they are called. They return why the choice was not saved,
 * in words for the person, or null.
 */
export interface EnvironmentChooser {
  choose(pick: EnvironmentPick): Promise<string | null>;
  clear(): Promise<string | null>;
  chooseTheDefault(): Promise<string | null>;
  /**
   * Must be called when the person sends a message. The returned function runs before the message is saved, when they
   * may have opened another conversation. It gives the Task Conversation the default Environment if it has none. If
   * that fails, the message can be sent all the same. Returns a refusal if the message must not be sent, because it
   * would run in an Environment that the person no longer wants.
   */
  readyForTaskMessage(): () => Promise<string | null>;
}

type Stores = Pick<AiChatStores, 'parts' | 'chat' | 'list' | 'environmentSaves'>;

export function createEnvironmentChooser({
  parts,
  chat,
  list,
  environmentSaves,
}: Stores): EnvironmentChooser {
  const targetNow = () => environmentPickTargetOf(chat.getState(), list.getState().conversations);

  async function chooseFor({ key, taskRow }: EnvironmentPickTarget, pick: EnvironmentPick | null) {
    const { online, rememberDraftEnvironment, forgetDraftEnvironment } = chat.getState();
    if (key === null) return null;
    if (taskRow) return online ? environmentSaves.track(key, save(key, pick)) : null;
    if (pick) rememberDraftEnvironment(key, pick);
    else forgetDraftEnvironment(key);
    return null;
  }

  async function save(conversationId: string, pick: EnvironmentPick | null) {
    const saved = await saveTaskEnvironment(parts.http, conversationId, pick?.id ?? null);
    if (!saved.ok) return saved.refusal ?? ENVIRONMENT_PICK_FAILED;
    // The pick is shown until the row has synced.
    chat
      .getState()
      .rememberTaskEnvironment(conversationId, { environment: pick, savedAt: saved.value.updated_at });
    return null;
  }

  // The read may take long. A message that is sent meanwhile goes to the Default Environment too, and a later choice stands.
  async function chooseTheDefaultFor(target: EnvironmentPickTarget) {
    const { key, taskRow } = target;
    const { online, pickedEnvironments, rememberDraftEnvironment, forgetDraftEnvironment } = chat.getState();
    if (key === null || !online) return null;
    const read = async (isWanted: () => boolean) => {
      const found = await readDefaultEnvironment(parts);
      // A message that waits for this one then waits for the later choice.
      if (!isWanted()) return environmentSaves.running(key);
      return found ? chooseFor(target, found) : DEFAULT_ENVIRONMENT_FAILED;
    };
    if (taskRow) {
      const isNewest = (): boolean => environmentSaves.running(key) === chosen;
      const chosen = environmentSaves.track(key, read(isNewest));
      return chosen;
    }
    // A task that starts without a pick uses the Default Environment.
    forgetDraftEnvironment(key);
    const refusal = await read(() => !chat.getState().pickedEnvironments[key]);
    if (refusal && pickedEnvironments[key]) rememberDraftEnvironment(key, pickedEnvironments[key]);
    return refusal;
  }

  return {
    choose: (pick) => chooseFor(targetNow(), pick),
    clear: () => chooseFor(targetNow(), null),
    chooseTheDefault: () => chooseTheDefaultFor(targetNow()),

    readyForTaskMessage() {
      const { key, taskRow } = targetNow();
      return async () => {
        if (key === null || !taskRow) return null;
        const refusal = await environmentSaves.running(key)?.catch(() => ENVIRONMENT_PICK_FAILED);

        const row = openConversationRow(taskRow, list.getState().conversations);
        const justSaved = chat.getState().taskEnvironments[key];
        const hasOne = justSaved ? justSaved.environment !== null : Boolean(row?.work_folder_id);
        if (hasOne) return refusal ? ENVIRONMENT_NOT_CHANGED : null;
        const mayTakeTheDefault = mayUseTheDefaultEnvironment(parts) && !taskRow.is_coding;
        if (mayTakeTheDefault) await chooseTheDefaultFor({ key, taskRow });
        return null;
      };
    },
  };
}

export function environmentPickTargetOf(
  onScreen: { activeConversation: Conversation | null; isDraft: boolean },
  rows: readonly Conversation[],
): EnvironmentPickTarget {
  const open = onScreen.activeConversation;
  const row = openConversationRow(open, rows);
  return { key: conversationOnScreen(onScreen), taskRow: isTaskConversation(row) ? row : null };
}
