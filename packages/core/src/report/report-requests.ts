import * as v from 'valibot';
import { MESSAGE_API_PATH } from '../conversation/message-api-path';
import { addressOf, callAt, endpoint, lenientOptional } from '../http/endpoint';
import { HttpError, type HttpClient } from '../http/http-client';
import { VIEW_LIST_PATHS, type TableViewKind } from '../table-view/view-list-paths';
import { REPORT_REASONS } from './report-reasons';
import { REPORT_WORDS } from './report-words';

const bodyShape = v.object({
  reason: v.picklist(REPORT_REASONS.map(({ value }) => value)),
  note: v.nullable(v.string()),
});
const receiptShape = v.fallback(v.object({ message: lenientOptional(v.string()) }), {});

export type ReportBody = v.InferOutput<typeof bodyShape>;

const reportEndpoint = <Base extends string>(base: Base) =>
  endpoint({
    method: 'POST',
    path: `${base}/:id/report` as const,
    body: bodyShape,
    whenLost: 'again',
    does: 'act',
    answer: receiptShape,
  });

/** The address for reporting each kind of content. */
export const reportEndpoints = {
  message: reportEndpoint(`${MESSAGE_API_PATH}/messages`),
  sharedTemplate: reportEndpoint('/ai-agent/api/shared-templates'),
  sharedSkillTemplate: reportEndpoint('/ai-agent/api/shared-skill-templates'),
  board: reportEndpoint(`${VIEW_LIST_PATHS.board}/templates`),
  calendar: reportEndpoint(`${VIEW_LIST_PATHS.calendar}/templates`),
  dataset: reportEndpoint(`${VIEW_LIST_PATHS.dataset}/templates`),
};

export interface ReportAnswer {
  /** "already" means that the person's earlier report of the same content is still open. */
  kind: 'received' | 'already';
  /** The message for the person. */
  words: string;
}

export const reportMessage = (http: HttpClient, id: string, body: ReportBody) =>
  sendReport(http, reportPathOf('message', id), body);

export const reportSharedTemplate = (http: HttpClient, id: string, body: ReportBody) =>
  sendReport(http, reportPathOf('sharedTemplate', id), body);

export const reportSharedSkillTemplate = (http: HttpClient, id: string, body: ReportBody) =>
  sendReport(http, reportPathOf('sharedSkillTemplate', id), body);

export const reportViewTemplate = (http: HttpClient, kind: TableViewKind, id: string, body: ReportBody) =>
  sendReport(http, reportPathOf(kind, id), body);

/** Rejects if the report did not reach the site, or if it was refused for any other reason than an open report. */
export async function sendReport(http: HttpClient, path: string, body: ReportBody): Promise<ReportAnswer> {
  const note = body.note?.trim() ? body.note : null;
  try {
    // All kinds of reports have the same request and response, and differ only in their address.
    const { message } = await callAt(allowingEmptyBody(http), reportEndpoints.message, path, {
      body: { reason: body.reason, note },
    });
    return { kind: 'received', words: message ?? REPORT_WORDS.received };
  } catch (error) {
    if (error instanceof HttpError && error.status === 409) return { kind: 'already', words: error.message };
    throw error;
  }
}

const reportPathOf = (kind: keyof typeof reportEndpoints, id: string) =>
  addressOf(reportEndpoints[kind], { params: { id } });

/**
 * The site may respond to a report with an empty 200, which the client would otherwise reject because it is not JSON.
 */
const allowingEmptyBody = (http: HttpClient): Pick<HttpClient, 'json'> => ({
  async json(path, options) {
    const text = await (await http.send(path, options)).text();
    return text === '' ? undefined : (JSON.parse(text) as unknown);
  },
});
