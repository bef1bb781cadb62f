const WORKFLOW_PATH = '/workflow';

/** Asked before the person leaves a workflow with unsaved changes. */
export const WORKFLOW_LEAVE_QUESTION = '這個工作流還沒儲存，確定要離開嗎？';

export type WorkflowAddress =
  | { kind: 'none' }
  /** The workflow app, with or without an open workflow. */
  | { kind: 'workflow'; id: string | null }
  | { kind: 'redirect'; to: string };

export function workflowAddress(id?: string | null): string {
  return id ? `${WORKFLOW_PATH}/${id}` : WORKFLOW_PATH;
}

export function readWorkflowAddress(pathname: string): WorkflowAddress {
  const [start, app, id, ...deeper] = pathname.split('/');
  if (start !== '' || app !== WORKFLOW_PATH.slice(1)) return { kind: 'none' };
  if (id === undefined) return { kind: 'workflow', id: null };
  if (id === '' || deeper.length > 1 || deeper[0]) return { kind: 'redirect', to: WORKFLOW_PATH };
  return deeper.length === 0
    ? { kind: 'workflow', id: decoded(id) }
    : { kind: 'redirect', to: `${WORKFLOW_PATH}/${id}` };
}

/** Whether the address shows anything else than the open workflow. Always true if none is open. */
export function leaveLosesWork(openId: string | null, to: string): boolean {
  const [pathname = ''] = to.split(/[?#]/);
  let address = readWorkflowAddress(pathname);
  if (address.kind === 'redirect') address = readWorkflowAddress(address.to);
  return openId === null || address.kind !== 'workflow' || address.id !== openId;
}

function decoded(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}
