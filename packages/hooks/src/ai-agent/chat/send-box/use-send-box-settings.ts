import type { PickMenu } from '@velmora/core/ai-agent/send-box/menu-pick';
import {
  modelMenuOf,
  modelsOfAgent,
  offersAutoPick,
  shownModelPick,
  thinkingModelOf,
} from '@velmora/core/ai-agent/send-box/model-pick';
import { type SendBoxSettings, sendBoxSettingsOf } from '@velmora/core/ai-agent/send-box/send-box-settings';
import { type LevelOffer, thinkingMenuOf } from '@velmora/core/ai-agent/send-box/thinking-levels';
import type { ChatModel, OfferedAgent } from '@velmora/core/conversation/chat-config';
import { useAiChat } from '../ai-chat-context';
import type { EnvironmentChooser } from './environment-pick';
import { type ChosenEnvironment, useChosenEnvironment } from './use-chosen-environment';
import { useEnvironmentPick } from './use-environment-pick';
import type { TaskModeToggle } from './use-task-mode-toggle';

export interface SendBoxMenus {
  model: PickMenu;
  thinking: PickMenu;
}

export interface SendBoxSettingsOptions {
  taskMode: TaskModeToggle;
  /** True in the Coding App, where every conversation is a task whose Environment is picked in the sidebar. */
  coding: boolean;
  offered: readonly OfferedAgent[];
  offer: LevelOffer;
}

/** The data and actions of the 設定 button and its panel. */
export interface SendBoxSettingsView {
  settings: SendBoxSettings;
  menus: SendBoxMenus;
  chosen: ChosenEnvironment;
  pick: EnvironmentChooser;
}

export function useSendBoxSettings({
  taskMode,
  coding,
  offered,
  offer,
}: SendBoxSettingsOptions): SendBoxSettingsView {
  const selectedAgent = useAiChat((state) => state.selectedAgent);
  const menus = useSendBoxMenus(modelsOfAgent(offered, selectedAgent), offer);
  const chosen = useChosenEnvironment({ taskMode });
  const pick = useEnvironmentPick();

  const environment = {
    shown: chosen.shown,
    name: chosen.isUnread ? '讀取中…' : (chosen.environment?.name ?? null),
    usesTheDefault: chosen.mayUseTheDefault,
  };
  const settings = sendBoxSettingsOf({
    taskMode: coding ? null : taskMode,
    environment: coding ? null : environment,
    model: menus.model,
    thinkingLevel: menus.thinking,
  });
  return { settings, menus, chosen, pick };
}

/**
 * If a pick is not offered, the first model or the nearest level is shown as selected. The pick itself does not change.
 */
export function useSendBoxMenus(models: readonly ChatModel[], offer: LevelOffer): SendBoxMenus {
  const selectedModel = useAiChat((state) => state.selectedModel);
  const selectedLevel = useAiChat((state) => state.selectedThinkingLevel);
  const auto = { offersAuto: useAiChat((state) => offersAutoPick(state.activeConversation)) };
  const shownModel = shownModelPick(models, selectedModel, auto);
  return {
    model: modelMenuOf(models, shownModel, auto),
    thinking: thinkingMenuOf(thinkingModelOf(models, shownModel), offer, selectedLevel, auto),
  };
}
