import { isDrawnWhole } from '../../text/cut-text';
import type {
  ToolApproval,
  ToolApprovalAnswer,
  ToolApprovalDecision,
  ToolApprovalStatus,
} from './tool-approval';

export const TOOL_APPROVAL_STATUS_WORDS = {
  approved: '已同意',
  rejected: '已拒絕',
  expired: '已過期',
  abandoned: '已略過',
} as const satisfies Record<Exclude<ToolApprovalStatus, 'pending'>, string>;

/** One button of the approval card. */
export interface ToolApprovalChoice {
  key: 'approve' | 'approve-and-allow' | 'approve-and-allow-site' | 'reject';
  answer: ToolApprovalAnswer;
  words: string;
  variant: 'primary' | 'outline';
}

export interface ToolApprovalCardState {
  status: ToolApprovalStatus | null;
  /** The button that the person pressed. It is shown in place of the status until the new one has synced. */
  decision: ToolApprovalDecision | null;
  isExpired: boolean;
  /** Whether the paused reply may still be answered. */
  canDecide: boolean;
}

export function toolApprovalChoices(approval: ToolApproval): ToolApprovalChoice[] {
  const { requests, subtask_id: isOfSubtask } = approval;
  const words = decisionWordsOf(approval);
  const websites = [...new Set(requests.flatMap(({ site }) => site ?? []))];
  const choices: ToolApprovalChoice[] = [
    { key: 'approve', answer: { decision: 'approve' }, words: words.approve, variant: 'primary' },
  ];
  // Only the question of a Subtask offers to prevent later questions. These choices approve all calls too.
  if (isOfSubtask && requests.some((request) => request.folder_allowance !== undefined))
    choices.push({
      key: 'approve-and-allow',
      answer: { decision: 'approve', allowFolder: true },
      words: `${words.approve}，這個環境以後不用再問`,
      variant: 'outline',
    });
  if (isOfSubtask && websites.length > 0)
    choices.push({
      key: 'approve-and-allow-site',
      answer: { decision: 'approve', allowWebsite: true },
      // Nothing else on the card has to name the website, and a page may have led the agent to another one.
      words: `${words.approve}，${websites.join('、')} 以後不用再問`,
      variant: 'outline',
    });
  return [
    ...choices,
    { key: 'reject', answer: { decision: 'reject' }, words: words.reject, variant: 'outline' },
  ];
}

function decisionWordsOf({ requests }: ToolApproval): Record<ToolApprovalDecision, string> {
  const takeovers = requests.filter((request) => request.takeover).length;
  if (takeovers === 0) return { approve: '同意', reject: '拒絕' };
  // The site takes one answer for all calls of a question.
  return takeovers === requests.length
    ? { approve: '我完成了', reject: '不做了' }
    : { approve: '我完成了，其他的也同意', reject: '全部拒絕' };
}

/** Why the question cannot be approved yet. Null if it can. */
export function whyNotApprovable(
  { requests, isIncomplete }: ToolApproval,
  wasReadToTheEnd: boolean,
): string | null {
  if (isIncomplete || requests.length === 0) return '有些內容讀不出來，這裡無法全部顯示，所以不能同意。';
  const words = requests.flatMap(({ label = '', reason = '', site = '' }) => [label, reason, site]);
  if (!words.every(isDrawnWhole)) return '內容太長，這裡無法全部顯示，所以不能同意。';
  return wasReadToTheEnd ? null : '請先把上面的內容從頭看到最後。';
}

export function showsToolApprovalButtons(cardState: ToolApprovalCardState & { busy: boolean }): boolean {
  const { status, decision, isExpired, canDecide, busy } = cardState;
  return status === 'pending' && decision === null && !isExpired && canDecide && !busy;
}

export function toolApprovalStatusLine(cardState: ToolApprovalCardState): string | null {
  const { status, decision, isExpired, canDecide } = cardState;
  if (status === null) return null;
  if (status !== 'pending') return TOOL_APPROVAL_STATUS_WORDS[status];
  if (decision) return TOOL_APPROVAL_STATUS_WORDS[decision === 'approve' ? 'approved' : 'rejected'];
  if (isExpired) return TOOL_APPROVAL_STATUS_WORDS.expired;
  return canDecide ? null : TOOL_APPROVAL_STATUS_WORDS.abandoned;
}
