import { MESSAGE_API_PATH } from '../conversation/message-api-path';
import { HttpError, type HttpClient } from '../http/http-client';
import { VIEW_LIST_PATHS, type TableViewKind } from '../table-view/view-list-paths';
import type { ReportReason } from './report-reasons';
import { REPORT_WORDS } from './report-words';

export interface ReportBody {
  reason: ReportReason;
  note: string | null;
}

export interface ReportAnswer {
  /** "already": the person's earlier report of the same content is still open. */
  kind: 'received' | 'already';
  /** The site's own, to be shown. */
  words: string;
}

export const reportMessage = (http: HttpClient, id: string, body: ReportBody): Promise<ReportAnswer> =>
  sendReport(http, `${MESSAGE_API_PATH}/messages/${id}/report`, body);

export const reportSharedTemplate = (http: HttpClient, id: string, body: ReportBody): Promise<ReportAnswer> =>
  sendReport(http, `/ai-agent/api/shared-templates/${encodeURIComponent(id)}/report`, body);

export const reportSharedSkillTemplate = (
  http: HttpClient,
  id: string,
  body: ReportBody,
): Promise<ReportAnswer> =>
  sendReport(http, `/ai-agent/api/shared-skill-templates/${encodeURIComponent(id)}/report`, body);

export const reportViewTemplate = (
  http: HttpClient,
  kind: TableViewKind,
  id: string,
  body: ReportBody,
): Promise<ReportAnswer> =>
  sendReport(http, `${VIEW_LIST_PATHS[kind]}/templates/${encodeURIComponent(id)}/report`, body);

/** Rejects when the report did not reach the site, or was refused for any reason but an open one. */
export async function sendReport(http: HttpClient, path: string, body: ReportBody): Promise<ReportAnswer> {
  const note = body.note?.trim() ? body.note : null;
  try {
    const response = await http.send(path, { method: 'POST', json: { reason: body.reason, note } });
    return { kind: 'received', words: wordsIn(await response.text()) ?? REPORT_WORDS.received };
  } catch (error) {
    if (error instanceof HttpError && error.status === 409) return { kind: 'already', words: error.message };
    throw error;
  }
}

/** The site may take a report without a word. */
function wordsIn(answer: string): string | null {
  if (answer === '') return null;
  const { message } = (JSON.parse(answer) ?? {}) as { message?: unknown };
  return typeof message === 'string' ? message : null;
}
