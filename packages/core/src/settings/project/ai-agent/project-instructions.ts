import type { AiAgentProjectSettings } from './ai-agent-settings';

export interface ProjectInstructionsForm {
  text: string;
  enabled: boolean;
  /** The settings with which the form was opened. */
  opened: AiAgentProjectSettings;
}

export const projectInstructionsFormOf = (opened: AiAgentProjectSettings): ProjectInstructionsForm => ({
  text: opened.project_instructions,
  enabled: opened.project_instructions_enabled,
  opened,
});

/** While the instructions are switched off, their text is kept but cannot be edited. */
export const canTypeInstructions = (canEdit: boolean, enabled: boolean): boolean => canEdit && enabled;

/** Negative if the text is too long. Counts UTF-16 code units like the site, so an emoji may count twice. */
export const remainingCharacters = (text: string, maxLength: number): number => maxLength - text.length;

export const instructionsTooLong = (text: string, maxLength: number): boolean =>
  remainingCharacters(text, maxLength) < 0;

export const instructionsMaySave = ({
  canEdit,
  saving,
  text,
  maxLength,
}: {
  canEdit: boolean;
  saving: boolean;
  text: string;
  maxLength: number;
}): boolean => canEdit && !saving && !instructionsTooLong(text, maxLength);

export const remainingCharactersLine = (remaining: number, maxLength: number): string =>
  `還可以打 ${remaining} 個字（最多 ${maxLength}）`;

export const PROJECT_INSTRUCTIONS_LABEL = '專案指示';
export const PROJECT_INSTRUCTIONS_NOTE =
  '這段話會加在這個專案每一個 AI Agent 的提示詞最前面。留空表示這個專案沒有自己的規則。';
export const PROJECT_INSTRUCTIONS_SWITCH_LABEL = '啟用專案指示';
export const PROJECT_INSTRUCTIONS_SWITCH_NOTE =
  '關掉以後，上面寫的字還會留著，但不會加進任何 AI Agent 的提示詞，也不能再改。要改就先打開它。';
export const AI_AGENT_SETTINGS_READ_FAILED = '載入 AI Agent 設定失敗';
