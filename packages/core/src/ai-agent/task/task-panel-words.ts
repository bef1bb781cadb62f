/*
 * Gives the task panel its Chinese texts and the tones of its states. The tables are keyed by the
 * unions from `task-rows`, so a state or kind added there does not compile until it has an entry
 * here. A row's own state or kind may be null, which is no key of these tables, so a caller has to
 * rule that out before it looks up a label or tone.
 */
import type {
  SubtaskState,
  TaskContextKind,
  TaskGoalState,
  TaskOutputKind,
  TaskOutputThing,
} from './task-rows';
import { noneWords } from '../../async/read';

export type TaskTone = 'blue' | 'green' | 'grey' | 'amber' | 'red';

export const TASK_GOAL_STATE_LABELS: Record<TaskGoalState, string> = {
  in_progress: '進行中',
  done: '已完成',
  dropped: '已放棄',
};

export const TASK_GOAL_STATE_TONES: Record<TaskGoalState, TaskTone> = {
  in_progress: 'blue',
  done: 'green',
  dropped: 'grey',
};

export const SUBTASK_STATE_LABELS: Record<SubtaskState, string> = {
  todo: '待辦',
  running: '進行中',
  awaiting_approval: '等待批准',
  done: '完成',
  failed: '失敗',
};

export const SUBTASK_STATE_TONES: Record<SubtaskState, TaskTone> = {
  todo: 'grey',
  running: 'blue',
  awaiting_approval: 'amber',
  done: 'green',
  failed: 'red',
};

export const TASK_CONTEXT_KIND_LABELS: Record<TaskContextKind, string> = {
  fact: '事實',
  decision: '決定',
  constraint: '限制',
  reference: '參考',
};

/**
 * One tone serves all kinds, so a new kind needs only a label.
 */
export const TASK_CONTEXT_KIND_TONE: TaskTone = 'grey';

export const TASK_OUTPUT_KIND_LABELS: Record<TaskOutputKind, string> = { writing: '文字', app_thing: '項目' };

/**
 * These labels take the place of the general "項目" when an `app_thing` output has a `thing_type`.
 * If that is null, the general label is shown.
 */
export const TASK_OUTPUT_THING_LABELS: Record<TaskOutputThing, string> = {
  asset: '資源',
  document: '文檔',
  dataset: '資料集',
  board: '看板',
  calendar: '行事曆',
  workflow: '工作流',
};

export const TASK_PANEL_SECTION_TITLES = {
  goals: '目標',
  progress: '進度',
  outputs: '產出',
  context: '背景資料',
} as const;

/**
 * The keys match those of `TASK_PANEL_SECTION_TITLES`. A section added there needs its sentence
 * here too.
 */
export const TASK_PANEL_EMPTY_SENTENCES = {
  goals: noneWords('還沒有目標。'),
  progress: noneWords('還沒有子任務。'),
  outputs: noneWords('還沒有產出。'),
  context: noneWords('還沒有背景資料。'),
} as const;

/** The heading over the Subtasks that belong to no goal. */
export const NO_GOAL_TITLE = '其他';

export const TASK_PANEL_OTHERS_SENTENCE = '這個任務是別人開始的，進度請到分享頁面查看。';
export const TASK_PANEL_SHARE_PAGE_LABEL = '開啟分享頁面';

export const OUTPUT_COPY_LABEL = '複製';
export const OUTPUT_COPIED_LABEL = '已複製';
export const OUTPUT_CLOSE_LABEL = '關閉';
export const ASSET_OUTPUT_DOWNLOAD_LABEL = '下載';

export const STOP_WORK_LABEL = '停止工作';

export const endedFoldWords = (count: number) => `已結束 ${count} 項`;
