import { boundAgentId, getMessageModel, type SenderContext } from '../conversation/chat-agents';
import type { ChatModel, ChatOption, OfferedAgent } from '../conversation/chat-config';
import type { Message } from '../conversation/message';
import { textOrNull } from '../text/text-or-null';
import { modelsOfAgent } from './send-box/model-pick';

/** The names of models and thinking levels. Rows only store their raw values. */
export interface ModelWords {
  models: readonly ChatOption[];
  thinkingLevels: readonly ChatOption[];
  workKinds?: readonly ChatOption[];
}

export interface MessageModelDirectory {
  models: readonly ChatModel[];
  thinkingLevels: readonly ChatOption[];
}

/** The model and settings that produced an AI reply. */
export interface MessageRun {
  model: ChatModel;
  /** The name of the level. */
  thinkingLevel: string | null;
  /** The names of what the site chose for the settings on 自動. */
  autoPicked: string[];
}

interface ModelFields {
  model: string | null;
  thinking_level: string | null;
}

export function modelWithLevel(model: string, level: string | null): string {
  return level === null ? model : `${model}（${level}）`;
}

/** The name of a thinking level. Null if the list lacks it, because the raw value would mean nothing to people. */
export function thinkingLevelLabelOf(
  { thinkingLevels }: Pick<ModelWords, 'thinkingLevels'>,
  level: string | null,
): string | null {
  return level ? labelOf(thinkingLevels, level) : null;
}

/** A model that the site no longer offers is shown by its raw value. */
export function modelLevelText(row: ModelFields, words: ModelWords): string | null {
  if (!row.model) return null;
  const model = labelOf(words.models, row.model) ?? row.model;
  return modelWithLevel(model, thinkingLevelLabelOf(words, row.thinking_level));
}

export function subtaskRunText(
  subtask: ModelFields & { work_kind: string | null },
  words: ModelWords,
): string | null {
  const text = modelLevelText(subtask, words);
  const kind = subtask.work_kind;
  return text && kind ? `${labelOf(words.workKinds ?? [], kind) ?? kind} · ${text}` : text;
}

/** Lists the site's models too, so that an old message can still name a model that its Agent no longer offers. */
export function messageModelDirectory(
  context: Omit<SenderContext, 'agents'>,
  agents: readonly OfferedAgent[],
  models: readonly ChatModel[],
  allThinkingLevels: readonly ChatOption[],
): MessageModelDirectory {
  return {
    models: [...modelsOfAgent(agents, boundAgentId(context)), ...models],
    thinkingLevels: allThinkingLevels,
  };
}

export function messageRunOf(
  message: Pick<Message, 'metadata'>,
  directory: MessageModelDirectory,
): MessageRun | null {
  const model = getMessageModel(message, directory.models);
  if (!model) return null;
  const autoPicked = message.metadata?.auto_picked;
  return {
    model,
    thinkingLevel: thinkingLevelLabelOf(directory, textOrNull(message.metadata?.thinking_level)),
    autoPicked: Array.isArray(autoPicked) ? autoPicked.filter((entry) => typeof entry === 'string') : [],
  };
}

function labelOf(options: readonly ChatOption[], value: string): string | null {
  return options.find((option) => option.value === value)?.label ?? null;
}
