import * as v from 'valibot';
import { idAsText } from '../../http/endpoint';
import { drawnStart } from '../../text/cut-text';
import { serverTimeMs } from '../../time/time-words';
import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { knownValueOf } from '../../value/known-value-of';
import { toFoldedText, type VisibleText } from '../../text/visible-text';
import { textOrNull } from '../../text/text-or-null';

export const TOOL_APPROVAL_STATUSES = ['pending', 'approved', 'rejected', 'expired', 'abandoned'] as const;
const FOLDER_ALLOWANCES = ['writes', 'commands', 'recordings'] as const;

export type ToolApprovalStatus = (typeof TOOL_APPROVAL_STATUSES)[number];
export type FolderAllowance = (typeof FOLDER_ALLOWANCES)[number];
export type ToolApprovalDecision = 'approve' | 'reject';

/** One tool call that waits for the person's consent. */
export interface ToolApprovalRequest {
  id: string;
  name: string;
  /** The exact input that the model wrote. */
  arguments: Record<string, unknown>;
  label?: VisibleText;
  /** The tool's explanation for the person. */
  reason?: VisibleText;
  folder_allowance?: FolderAllowance;
  work_folder_id?: string;
  /** The website that the call would open or act on. */
  site?: VisibleText;
  /** Set if the agent asks the person to take over the Built-in Browser until they are done. */
  takeover?: true;
  browser_tab_id?: string;
}

/** The same request in the form in which the site sends it. */
export type SentToolRequest = Omit<ToolApprovalRequest, 'label' | 'reason' | 'site'> & {
  label?: string;
  reason?: string;
  site?: string;
};

/** The event of the stream that pauses a reply. */
export interface ToolApprovalPause {
  requests: ToolApprovalRequest[];
  /** Set if a call could not be read. An approval would count for it too. */
  isIncomplete?: true;
  expires_at: string | null;
}

/** One pause of one AI reply. */
export interface ToolApproval extends ToolApprovalPause {
  /** Null for a status that this build does not know. */
  status: ToolApprovalStatus | null;
  /** The Subtask that asked. Only set in a Task Conversation. */
  subtask_id?: string;
}

export interface ToolApprovalAnswer {
  decision: ToolApprovalDecision;
  /** Also switches the Environment's permission on. */
  allowFolder?: true;
  /** Also saves the question's websites as Site Allowances. */
  allowWebsite?: true;
}

export function storedToolApproval(message: {
  metadata?: Record<string, unknown> | null;
}): ToolApproval | null {
  return readToolApproval(message.metadata?.tool_approval);
}

export function readToolApproval(value: unknown): ToolApproval | null {
  if (!isPlainRecord(value)) return null;
  const subtaskId = idOf(value.subtask_id);
  return {
    status: knownValueOf(value.status, TOOL_APPROVAL_STATUSES),
    ...readToolApprovalRequestEvent(value),
    ...(subtaskId && { subtask_id: subtaskId }),
  };
}

export function readToolApprovalRequestEvent(payload: unknown): ToolApprovalPause {
  const fields = isPlainRecord(payload) ? payload : {};
  const requests = readToolApprovalRequests(fields.requests);
  return {
    requests,
    ...(Array.isArray(fields.requests) && requests.length < fields.requests.length && { isIncomplete: true }),
    expires_at: textOrNull(fields.expires_at),
  };
}

export function readToolApprovalRequests(value: unknown): ToolApprovalRequest[] {
  return Array.isArray(value) ? value.flatMap((entry) => requestOf(entry) ?? []) : [];
}

/** An unreadable time counts as no time, so the buttons stay and the site decides whether it is too late. */
export function toolApprovalExpiresAtMs(approval: Pick<ToolApproval, 'expires_at'>): number | null {
  return serverTimeMs(approval.expires_at);
}

/**
 * Long blanks are shortened before the text is cut. Otherwise they could push a command out of the part that is shown.
 */
const drawnWords = (text: string) => drawnStart(toFoldedText(text)) as VisibleText;

/** Returns the id as text, as everywhere, or an empty text if there is none. */
const idOf = (value: unknown) => {
  const id = v.safeParse(idAsText, value);
  return id.success ? id.output : '';
};

function requestOf(entry: unknown): ToolApprovalRequest | null {
  if (!isPlainRecord(entry) || !isFilledText(entry.name)) return null;
  const id = idOf(entry.id);
  if (!id) return null;
  const [folderId, tabId] = [idOf(entry.work_folder_id), idOf(entry.browser_tab_id)];
  const allowance = knownValueOf(entry.folder_allowance, FOLDER_ALLOWANCES);
  return {
    id,
    name: entry.name,
    arguments: isPlainRecord(entry.arguments) ? entry.arguments : {},
    ...(isFilledText(entry.label) && { label: drawnWords(entry.label) }),
    ...(typeof entry.reason === 'string' && { reason: drawnWords(entry.reason) }),
    ...(allowance && { folder_allowance: allowance }),
    ...(folderId && { work_folder_id: folderId }),
    ...(isFilledText(entry.site) && { site: drawnWords(entry.site) }),
    ...(entry.takeover === true && { takeover: true }),
    ...(tabId && { browser_tab_id: tabId }),
  };
}
