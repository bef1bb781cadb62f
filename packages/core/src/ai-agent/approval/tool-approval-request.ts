import type { ToolApproval, ToolApprovalRequest } from './tool-approval';

/** The tool with which the agent of a Chat Mode conversation asks to continue as a task. */
export const TASK_SWITCH_TOOL = 'switch_to_task_mode';

export const TOOL_APPROVAL_ARGUMENTS_WORDS = { show: '顯示詳細內容', hide: '隱藏詳細內容' } as const;

export function hasToolApprovalArguments(request: ToolApprovalRequest): boolean {
  return Object.keys(request.arguments).length > 0;
}

export function isAboutTheBrowser(request: ToolApprovalRequest): boolean {
  return Boolean(request.site ?? request.browser_tab_id ?? request.takeover);
}

export function asksForTheTaskSwitch(approval: ToolApproval | null): boolean {
  return approval?.requests.some((request) => request.name === TASK_SWITCH_TOOL) ?? false;
}
