import type { AskToConfirm } from '../platform/platform-interfaces';

/** What an app with a form registers, so that no move loses unsaved work without a question. */
export interface LeaveQuestion {
  question: string;
  hasUnsaved: boolean;
  /** Whether a move to `to` loses the work. Without it every move does. */
  losesWork?(to: string): boolean;
}

export function needsAsking(
  leaveQuestion: LeaveQuestion | null | undefined,
  to: string,
): leaveQuestion is LeaveQuestion {
  return !!leaveQuestion?.hasUnsaved && (leaveQuestion.losesWork?.(to) ?? true);
}

/**
 * Whether the move may happen. Answers at once when nothing needs asking, so that a move bound to a
 * press happens within that press.
 */
export function answerLeave(
  leaveQuestion: LeaveQuestion | null | undefined,
  to: string,
  askToConfirm: AskToConfirm,
): true | Promise<boolean> {
  return needsAsking(leaveQuestion, to) ? askToConfirm.ask(leaveQuestion.question) : true;
}

export async function confirmLeave(
  leaveQuestion: LeaveQuestion | null | undefined,
  to: string,
  askToConfirm: AskToConfirm,
): Promise<boolean> {
  return answerLeave(leaveQuestion, to, askToConfirm);
}

/** Signing out throws away every form, whatever address its work would survive. */
export async function confirmSignOut(
  leaveQuestion: LeaveQuestion | null | undefined,
  askToConfirm: AskToConfirm,
): Promise<boolean> {
  return leaveQuestion?.hasUnsaved ? askToConfirm.ask(leaveQuestion.question) : true;
}
