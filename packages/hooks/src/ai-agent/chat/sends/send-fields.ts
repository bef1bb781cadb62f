import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import {
  type EnvironmentPick,
  pickedOrDefaultEnvironment,
} from '@velmora/core/ai-agent/environments/default-environment';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { SentAsset } from '@velmora/core/conversation/message-attachments';
import type { AiChatEnvironment } from '../ai-chat-environment';
import type { SentDraft } from '../store/conversation-slice';
import type { AiWorkFolderSlice } from '../store/work-folder-slice';

export interface Written {
  content: string;
  assets?: readonly SentAsset[];
}

/** The words of the send box's picks. An empty one is not sent. */
export interface PickWords {
  model?: string | null;
  thinkingLevel?: string | null;
}

/** Where a task would work. */
export interface TaskPlaces {
  folder: EnvironmentPick | null;
  computerId: string | null;
}

export function askFields(environment: AiChatEnvironment, { model, thinkingLevel }: PickWords) {
  return { model: model || null, thinking_level: thinkingLevel || null, time_zone: timeZoneOf(environment) };
}

export function timeZoneOf({ currentTimeZone }: AiChatEnvironment): string | null {
  return currentTimeZone?.zone() || null;
}

export const NO_PLACES: TaskPlaces = { folder: null, computerId: null };

/** A place that cannot be had is left out, and the message goes without it. */
export async function taskPlacesOf(
  environment: AiChatEnvironment,
  picked: EnvironmentPick | null | undefined,
): Promise<TaskPlaces> {
  const [folder, computerId] = await Promise.all([
    pickedOrDefaultEnvironment(environment, picked),
    thisComputerIdOf(environment),
  ]);
  return { folder, computerId };
}

export async function thisComputerIdOf({ thisComputer }: AiChatEnvironment): Promise<string | null> {
  return (await thisComputer?.id().catch(() => null)) ?? null;
}

/** Gives the task that was started from the draft the Environment that it went with. */
export function moveDraftFolder(
  state: AiWorkFolderSlice & Pick<SentDraft, 'draftsBegun'>,
  { id, updated_at: takenAt }: Pick<Conversation, 'id' | 'updated_at'>,
  used: EnvironmentPick | null,
  sent: Pick<SentDraft, 'draftsBegun'>,
): void {
  // The next draft, which the person began while this one was on its way, keeps its own pick.
  const drafted = state.pickedFolders[DRAFT_CONVERSATION_ID];
  const isOfThisDraft = state.draftsBegun === sent.draftsBegun && (!drafted || drafted.id === used?.id);
  if (isOfThisDraft) state.forgetDraftFolder(DRAFT_CONVERSATION_ID);
  if (used) state.rememberTaskFolder(id, { folder: used, takenAt });
}
