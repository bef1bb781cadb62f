import * as v from 'valibot';
import { noneWords } from '../../../async/read';

export const ALLOWED_MODELS_TITLE = '允許 AI 模型';
export const ALLOWED_MODELS_NOTE = '這個 Agent 可以用哪些模型。對話頁和工作流節點只會給你這裡勾的。';
export const NO_MODEL_OFFERED_WORDS = noneWords('目前沒有可用的模型');
export const OTHER_MODELS_LAB = 'other';
export const OTHER_MODELS_TITLE = '其他模型';

/** The providers for whose models a key can be picked, in the site's order. */
export const MODEL_LAB_NAMES = {
  gemini: 'Gemini',
  anthropic: 'Anthropic',
  openai: 'OpenAI',
  deepseek: 'DeepSeek',
  openrouter: 'OpenRouter',
} as const;

export type ModelLab = keyof typeof MODEL_LAB_NAMES;
export type KeySlotColumn = `${ModelLab}_credential_id`;

export interface ModelKeyRow {
  lab: ModelLab;
  /** The agent's field for the key of this provider. Without a key, its models are paid in points. */
  column: KeySlotColumn;
  label: string;
  /** The name of the list with this provider's keys, in the response of `modelKeys`. */
  choices: string;
}

export const AI_MODEL_KEY_ROWS: readonly ModelKeyRow[] = (Object.keys(MODEL_LAB_NAMES) as ModelLab[]).map(
  (lab) => ({
    lab,
    column: `${lab}_credential_id` as const,
    label: `${MODEL_LAB_NAMES[lab]} 金鑰`,
    choices: lab,
  }),
);

export const keySlotEntries = <Value>(value: Value) =>
  Object.fromEntries(AI_MODEL_KEY_ROWS.map(({ column }) => [column, value])) as Record<KeySlotColumn, Value>;

export const modelChoiceShape = v.object({
  value: v.string(),
  label: v.string(),
  description: v.nullish(v.string(), ''),
  lab: v.nullish(v.string(), OTHER_MODELS_LAB),
  /** False for a model that the site no longer offers. It is only listed because the agent still has it. */
  allowed: v.fallback(v.boolean(), true),
});

export type ModelChoice = v.InferOutput<typeof modelChoiceShape>;

export interface ModelLabSection {
  lab: string;
  title: string;
  keyRow: ModelKeyRow | null;
  models: ModelChoice[];
}

/** A provider without models keeps its section, so that its key can be picked. No model is ever left out. */
export function modelLabSections(choices: readonly ModelChoice[]): ModelLabSection[] {
  const sections = AI_MODEL_KEY_ROWS.map((keyRow) => ({
    lab: keyRow.lab,
    title: `${MODEL_LAB_NAMES[keyRow.lab]} 模型`,
    keyRow,
    models: choices.filter(({ lab }) => lab === keyRow.lab),
  }));
  const models = choices.filter(({ lab }) => !Object.hasOwn(MODEL_LAB_NAMES, lab));
  if (models.length === 0) return sections;
  return [...sections, { lab: OTHER_MODELS_LAB, title: OTHER_MODELS_TITLE, keyRow: null, models }];
}

export function withModelToggled(models: readonly string[], value: string): string[] {
  return models.includes(value) ? models.filter((model) => model !== value) : [...models, value];
}
