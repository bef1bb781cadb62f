/*
 * Turns the state of the send box controls into the texts of the settings button and its rows. The
 * rows are built first, and the summary and the tooltip are made from them, so their wording
 * agrees. The button's own words are read from the menus instead, because a menu that is not drawn
 * has no row but can still name its model.
 */
import { AUTO_PICK, type PickMenu, shownLabelOf } from './menu-pick';
import { isInTaskMode, TASK_MODE_TOGGLE_LABEL, type TaskModeControl } from './task-mode';

export const SEND_BOX_SETTINGS_WORDS = {
  button: '設定',
  separator: ' · ',
  taskMode: TASK_MODE_TOGGLE_LABEL,
  environment: '環境',
  model: '模型',
  thinkingLevel: '思考層級',
  noEnvironment: '無',
  defaultEnvironment: '預設環境',
  on: '開啟',
  off: '關閉',
  back: '返回',
  clearEnvironment: '拿掉環境',
  useDefaultEnvironment: '改用預設環境',
} as const;

const WORDS = SEND_BOX_SETTINGS_WORDS;

export interface SendBoxSettingsRow {
  key: 'task-mode' | 'environment' | 'model' | 'thinking-level';
  label: string;
  value: string;
  /** The row is disabled. */
  locked: boolean;
}

export interface SendBoxSettings {
  rows: SendBoxSettingsRow[];
  buttonWords: string;
  /** All settings in one sentence, for the button's accessible name. */
  summary: string;
  tooltip: string[];
}

/** The Coding App has neither a 任務模式 row nor an 環境 row, and passes null for both. */
export interface SendBoxControls {
  taskMode: TaskModeControl | null;
  environment: { shown: boolean; name: string | null; usesTheDefault: boolean } | null;
  model: PickMenu;
  thinkingLevel: PickMenu;
}

export function sendBoxSettingsOf(controls: SendBoxControls): SendBoxSettings {
  const rows = rowsOf(controls);
  // Outside task mode the tooltip leaves out the environment, while the rows and the summary keep
  // it.
  const inTaskMode = isInTaskMode(controls.taskMode);
  return {
    rows,
    buttonWords: buttonWordsOf(controls),
    summary: rows.map(lineOf).join('、'),
    tooltip: rows.filter((row) => row.key !== 'environment' || inTaskMode).map(lineOf),
  };
}

export function taskModeRowOf(taskMode: TaskModeControl): SendBoxSettingsRow {
  const locked = Boolean(taskMode.refusal);
  // A refusal wins over the value: with 'task' and a refusal, the row reads 關閉 and is locked.
  const value = taskMode.value === 'task' && !locked ? WORDS.on : WORDS.off;
  return { key: 'task-mode', label: WORDS.taskMode, value, locked };
}

function rowsOf({ taskMode, environment, model, thinkingLevel }: SendBoxControls): SendBoxSettingsRow[] {
  const rows: SendBoxSettingsRow[] = [];
  // Rows added this way are never locked. Only the task mode row can be.
  const add = (key: SendBoxSettingsRow['key'], label: string, value: string) =>
    rows.push({ key, label, value, locked: false });

  if (taskMode && taskMode.control !== 'none') rows.push(taskModeRowOf(taskMode));
  if (environment?.shown) {
    // Used only when the environment has no name.
    const unchosen = environment.usesTheDefault ? WORDS.defaultEnvironment : WORDS.noEnvironment;
    add('environment', WORDS.environment, environment.name ?? unchosen);
  }
  if (model.drawn) add('model', WORDS.model, shownLabelOf(model));
  if (thinkingLevel.drawn) add('thinking-level', WORDS.thinkingLevel, shownLabelOf(thinkingLevel));
  return rows;
}

function buttonWordsOf({ model, thinkingLevel }: SendBoxControls): string {
  // On 自動 the level is left out, so the button reads 自動 alone. With a specific model it reads, for
  // example, 深入 · 中.
  const namesLevel = thinkingLevel.drawn && model.shownValue !== AUTO_PICK;
  const pieces = [shownLabelOf(model), namesLevel ? shownLabelOf(thinkingLevel) : ''];
  // A menu without a shown entry gives an empty label, which is filtered out so that no separator
  // is left over. If both are empty, the button reads 設定.
  return pieces.filter(Boolean).join(WORDS.separator) || WORDS.button;
}

const lineOf = (row: SendBoxSettingsRow) => `${row.label}：${row.value}`;
