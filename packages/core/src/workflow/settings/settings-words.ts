/*
 * Holds the Chinese texts of the settings forms for a workflow and its project, and the table of
 * the project's limit fields. Texts that depend on a number or on having a project are functions.
 * `HIGHEST_PROJECT_LIMITS` supplies the keys, from which the key list, the field table and the
 * input ids follow, and also the maximum of each field.
 */
import { HIGHEST_PROJECT_LIMITS } from './project-settings-endpoints';

export const WORKFLOW_SETTINGS_TITLE = '工作流設定';
export const SETTINGS_UNSAVED = '存不起來，請再試一次。';
export const NOT_CHOSEN = '沒有選';

export const ERROR_WORKFLOW_LABEL = '失敗時執行的工作流';
export const ERROR_WORKFLOW_HELP =
  '這個工作流執行失敗時，會接著執行選的那一個。只能選已經開放給這個工作流的工作流。';

export const UNUSABLE_WORKFLOW = '已經不能用的工作流';

export const RUN_TIMEOUT_LABEL = '執行時間上限（秒）';
/**
 * A limit of 300 gives `依專案的上限：300` with a project and `最長 300` without one.
 */
export const runTimeoutPlaceholder = (limit: number, hasProject: boolean): string =>
  hasProject ? `依專案的上限：${limit}` : `最長 ${limit}`;
export const runTimeoutHelp = (limit: number, hasProject: boolean): string =>
  `執行超過這個時間就會停止。${hasProject ? `專案的上限是 ${limit} 秒，這裡只能設得更短。` : `最長 ${limit} 秒。`}`;

export const TIME_ZONE_LABEL = '時區';
export const TIME_ZONE_PLACEHOLDER = '依網站的時區';
export const TIME_ZONE_HELP = '運算式裡的 $now 與 $today 依這個時區計算，排程觸發也預設用它。';

export const PROJECT_SETTINGS_HEADING = '專案的工作流設定';
export const PROJECT_SETTINGS_UNSAVED = '專案設定存不起來。';
export const PROJECT_SETTINGS_UNREAD = '讀不到專案的工作流設定。';
export const SAVE_PROJECT_SETTINGS_LABEL = '儲存專案設定';
export const CAPS_NEXT_RUN_NOTE = '改過的上限從下一次執行開始算。';
export const PROJECT_ERROR_WORKFLOW_LABEL = '專案預設的失敗處理工作流';

export type ProjectLimitKey = keyof typeof HIGHEST_PROJECT_LIMITS;

export interface ProjectLimitField {
  label: string;
  max: number;
  help?: string;
  /** Whether the runs of the current hour are shown under the field. */
  showsRunUsage?: true;
}

/**
 * The cast is needed because `Object.keys` is typed as plain strings. The order is that of the
 * constant.
 */
export const PROJECT_LIMIT_KEYS = Object.keys(HIGHEST_PROJECT_LIMITS) as ProjectLimitKey[];

const MAX = HIGHEST_PROJECT_LIMITS;

/**
 * The `Record` type demands an entry for each key, so a limit added to the constant does not
 * compile until it is described here.
 */
export const PROJECT_LIMIT_FIELDS: Record<ProjectLimitKey, ProjectLimitField> = {
  runs_per_hour: { label: '每小時最多執行次數', max: MAX.runs_per_hour, showsRunUsage: true },
  concurrent_runs: { label: '同時最多執行幾個', max: MAX.concurrent_runs, help: '超過的會排隊等候。' },
  run_timeout_seconds: { label: '每次執行的時間上限（秒）', max: MAX.run_timeout_seconds },
  node_turn_cap: {
    label: '一個節點最多執行幾次',
    max: MAX.node_turn_cap,
    help: '同一次執行裡，迴圈裡的節點到了這個次數就會停止。',
  },
  keep_runs_days: { label: '執行紀錄保留天數', max: MAX.keep_runs_days },
};

/** The ids of the inputs, to which their labels refer. */
export const NUMBER_IDS = Object.fromEntries(
  PROJECT_LIMIT_KEYS.map((key) => [key, `workflow-project-${key}`]),
) as Record<ProjectLimitKey, string>;

// The number of runs is shown between these two texts.
export const RUN_USAGE_HOUR = '這個小時執行了';
/**
 * Null alone means that there is no cap to show: a cap of 0 still gives `次，上限 0 次`.
 */
export const runUsageCapText = (cap: number | null): string => (cap === null ? '次' : `次，上限 ${cap} 次`);
export const runUsageRefusedText = (refused: number): string => `有 ${refused} 次超過上限，沒有執行。`;
export const runUsageRunsText = (runs: number): string => `${runs} 次`;
