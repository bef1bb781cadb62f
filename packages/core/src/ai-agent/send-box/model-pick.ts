import type { ChatModel, ChatOption, OfferedAgent } from '../../conversation/chat-config';
import type { Conversation } from '../../conversation/conversation';
import { isTaskConversation } from '../conversation/ai-conversation';
import { agentOf } from './agent-pick';
import {
  AUTO,
  AUTO_PICK,
  AUTO_PICK_LABEL,
  exactPick,
  menuEntryOf,
  type MenuPick,
  type PickMenu,
  pickValueOf,
} from './menu-pick';

/** What can be chosen in the send box. */
export interface ModelOffer {
  agents: readonly OfferedAgent[];
  models: readonly ChatModel[];
  /** The levels for models that have no list of their own. */
  thinkingLevels: readonly ChatOption[];
  allThinkingLevels: readonly ChatOption[];
}

export const AUTO_MODEL_ENTRY = {
  value: AUTO_PICK,
  label: AUTO_PICK_LABEL,
  description: '依訊息選擇最適合的模型',
};

/** Only used when the site names no model at all. */
const LAST_RESORT_MODEL = 'gemini-4-hydrogen';

type Offer = Pick<ModelOffer, 'agents' | 'models'>;
type Models = readonly ChatModel[];

/**
 * The pick that is shown for an Agent: the remembered one if the Agent still offers it. For an Agent that is no longer
 * offered, the pick is empty and is not sent, so that the Agent does not get another one's model.
 */
export function pickedModelFor(offer: Offer, agentId: string | null, remembered: MenuPick | null): MenuPick {
  if (agentId !== null && !agentOf(offer.agents, agentId)) return exactPick('');
  const models = modelsOfAgent(offer.agents, agentId);
  const holds = (pick: MenuPick) =>
    pick.auto ? canSwitchModel(models) : models.some((model) => model.value === pick.value);
  return remembered && holds(remembered) ? remembered : startingModelPick(offer, agentId);
}

export function startingModelPick(offer: Offer, agentId: string | null): MenuPick {
  return canSwitchModel(modelsOfAgent(offer.agents, agentId))
    ? AUTO
    : exactPick(defaultModelFor(offer, agentId));
}

export function defaultModelFor(offer: Offer, agentId: string | null): string {
  const agent = agentOf(offer.agents, agentId);
  return (
    agent?.defaultModel || agent?.supportedModels?.[0]?.value || offer.models[0]?.value || LAST_RESORT_MODEL
  );
}

export function modelsOfAgent(agents: readonly OfferedAgent[], agentId: string | null): Models {
  return agentOf(agents, agentId)?.supportedModels ?? [];
}

export function canSwitchModel(models: Models): boolean {
  return models.length > 1;
}

/** On 自動 the site chooses a model for each message. A Task Conversation has one saved model instead. */
export function offersAutoPick(conversation: Pick<Conversation, 'mode'> | null): boolean {
  return !isTaskConversation(conversation);
}

export function shownModelPick(
  models: Models,
  picked: MenuPick,
  { offersAuto }: { offersAuto: boolean },
): MenuPick {
  return picked.auto && !offersAuto ? exactPick(models[0]?.value ?? '') : picked;
}

/** Null on 自動, because the site has not chosen a model yet. */
export function currentModelOf(models: Models, picked: MenuPick): ChatModel | null {
  return picked.auto ? null : (models.find((model) => model.value === picked.value) ?? models[0] ?? null);
}

/** The model whose Thinking Levels the menu lists. Null on 自動, for which the general levels are listed. */
export function thinkingModelOf(models: Models, picked: MenuPick): ChatModel | null {
  return currentModelOf(models, picked) ?? (canSwitchModel(models) ? null : (models[0] ?? null));
}

export function modelMenuOf(
  models: Models,
  picked: MenuPick,
  { offersAuto }: { offersAuto: boolean },
): PickMenu {
  const drawn = canSwitchModel(models);
  const hasAuto = offersAuto && drawn;
  const shownModel = currentModelOf(models, picked) ?? models[0];
  return {
    entries: [...(hasAuto ? [AUTO_MODEL_ENTRY] : []), ...models.map(menuEntryOf)],
    shownValue: hasAuto && picked.auto ? AUTO_PICK : (shownModel?.value ?? null),
    pickedValue: pickValueOf(picked),
    drawn,
  };
}
