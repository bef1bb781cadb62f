import type { Message } from '../../conversation/message';
import {
  storedToolApproval,
  toolApprovalExpiresAtMs,
  type ToolApprovalRequest,
} from '../approval/tool-approval';
import { isAboutTheBrowser } from '../approval/tool-approval-request';

/** A question about the browser that waits for the person. */
export interface PendingBrowserCard {
  message: Message;
  expiresAtMs: number | null;
  takeover: ToolApprovalRequest | null;
  /** The browser tab that the person is asked to take over. */
  tabId: string | null;
}

/** Returns the newest question about the browser that still waits, if there is one. */
export function pendingBrowserCardIn(messages: readonly Message[]): PendingBrowserCard | null {
  const message = messages.findLast(asksAboutTheBrowser);
  const approval = message && storedToolApproval(message);
  if (!approval) return null;

  const takeover = approval.requests.find((request) => request.takeover) ?? null;
  return {
    message,
    expiresAtMs: toolApprovalExpiresAtMs(approval),
    takeover,
    tabId: takeover?.browser_tab_id ?? null,
  };
}

function asksAboutTheBrowser(message: Message): boolean {
  const approval = storedToolApproval(message);
  return approval?.status === 'pending' && approval.requests.some(isAboutTheBrowser);
}
