import * as v from 'valibot';
import { MESSAGE_API_PATH } from '../conversation/message-api-path';
import { addressOf, callAt, endpoint, orAbsent } from '../http/endpoint';
import { HttpError, type HttpClient } from '../http/http-client';
import { VIEW_LIST_PATHS, type TableViewKind } from '../table-view/view-list-paths';
import { REPORT_REASONS } from './report-reasons';
import { REPORT_WORDS } from './report-words';

const Body = v.object({
  reason: v.picklist(REPORT_REASONS.map(({ value }) => value)),
  note: v.nullable(v.string()),
});
const Receipt = v.fallback(v.object({ message: orAbsent(v.string()) }), {});

export type ReportBody = v.InferOutput<typeof Body>;

const reportAt = <Base extends string>(base: Base) =>
  endpoint({
    method: 'POST',
    path: `${base}/:id/report` as const,
    body: Body,
    whenLost: 'again',
    does: 'set',
    answer: Receipt,
  });

/** Where each kind of content is reported. */
export const REPORT_ENDPOINTS = {
  message: reportAt(`${MESSAGE_API_PATH}/messages`),
  sharedTemplate: reportAt('/ai-agent/api/shared-templates'),
  sharedSkillTemplate: reportAt('/ai-agent/api/shared-skill-templates'),
  board: reportAt(`${VIEW_LIST_PATHS.board}/templates`),
  calendar: reportAt(`${VIEW_LIST_PATHS.calendar}/templates`),
  dataset: reportAt(`${VIEW_LIST_PATHS.dataset}/templates`),
};

export interface ReportAnswer {
  /** "already": the person's earlier report of the same content is still open. */
  kind: 'received' | 'already';
  /** The site's own, to be shown. */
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

/** Rejects when the report did not reach the site, or was refused for any reason but an open one. */
export async function sendReport(http: HttpClient, path: string, body: ReportBody): Promise<ReportAnswer> {
  const note = body.note?.trim() ? body.note : null;
  try {
    // Every kind of report has the same shapes, and differs only in its address.
    const { message } = await callAt(allowingEmptyBody(http), REPORT_ENDPOINTS.message, path, {
      body: { reason: body.reason, note },
    });
    return { kind: 'received', words: message ?? REPORT_WORDS.received };
  } catch (error) {
    if (error instanceof HttpError && error.status === 409) return { kind: 'already', words: error.message };
    throw error;
  }
}

const reportPathOf = (kind: keyof typeof REPORT_ENDPOINTS, id: string) =>
  addressOf(REPORT_ENDPOINTS[kind], { params: { id } });

/** The site may take a report with an empty 200, which the client would turn down as no JSON. */
const allowingEmptyBody = (http: HttpClient): Pick<HttpClient, 'json'> => ({
  async json(path, options) {
    const text = await (await http.send(path, options)).text();
    return text === '' ? undefined : (JSON.parse(text) as unknown);
  },
});
