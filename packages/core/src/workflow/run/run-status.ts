import type { RunNodeStatus } from './run-node-status';
import type { WorkflowRun } from './run-record';

export const RUN_STATUSES = ['queued', 'running', 'waiting', 'success', 'failed', 'cancelled'] as const;
export type RunStatus = (typeof RUN_STATUSES)[number];

export const RUN_STATUS_LABELS: Record<RunStatus, string> = {
  queued: '排隊中',
  running: '執行中',
  waiting: '等待中',
  success: '成功',
  failed: '失敗',
  cancelled: '已取消',
};

export const RUN_NODE_STATUS_LABELS: Record<RunNodeStatus, string> = {
  waiting: '等待中',
  running: '執行中',
  success: '成功',
  failed: '失敗',
  cancelled: '已取消',
  skipped: '已略過',
};

/** A retried run has the same mode as the original one. */
export const RUN_MODES = [
  'manual',
  'node',
  'schedule',
  'webhook',
  'form',
  'ai_tool',
  'sub_workflow',
  'error',
] as const;
export type RunMode = (typeof RUN_MODES)[number];

export const RUN_MODE_LABELS: Record<RunMode, string> = {
  manual: '手動',
  node: '單一節點',
  schedule: '排程',
  webhook: 'Webhook',
  form: '表單',
  ai_tool: 'AI 工具',
  sub_workflow: '子工作流',
  error: '錯誤處理',
};

const OVER: ReadonlySet<string> = new Set<RunStatus>(['success', 'failed', 'cancelled']);

/** Whether the run has not ended yet. Also true while it is waiting. */
export const isRunGoing = ({ status }: Pick<WorkflowRun, 'status'>): boolean => !OVER.has(status);

/** Whether this pass of a node has not ended yet, so that its output is still to come. */
export const isNodeGoing = ({ status }: { status: RunNodeStatus }): boolean =>
  status === 'running' || status === 'waiting';

/** Whether the run is waiting and will not continue right now. */
export function isRunParked(run: Pick<WorkflowRun, 'status' | 'resume_at'>, now: number): boolean {
  if (run.status !== 'waiting') return false;
  const resumesAt = run.resume_at === null ? NaN : Date.parse(run.resume_at);
  return Number.isNaN(resumesAt) || resumesAt > now;
}

/**
 * Whether the button 「停止」 replaces 「執行」. Not if only a single node is waiting: it may work in the background for hours,
 * and the workflow can be run meanwhile. Such a run is stopped in the run panel.
 */
export const showsStopButton = (run: Pick<WorkflowRun, 'status' | 'mode'>): boolean =>
  isRunGoing(run) && !(run.status === 'waiting' && run.mode === ('node' satisfies RunMode));
