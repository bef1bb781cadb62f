/*
 * Takes reports of content at six addresses that share one handler, and stores them in
 * contentReports.
 */
import { randomUUID } from 'node:crypto';
import type { ReportReason } from '@velmora/core/report/report-reasons';
import { invalid, refusal, type Route } from '../route';

/**
 * The Record type makes the compiler ask for every ReportReason and refuse any other key.
 */
const REASONS: Record<ReportReason, true> = {
  harassment: true,
  sexual: true,
  hate: true,
  spam: true,
  rights: true,
  other: true,
};

/** Where each kind of content is reported. */
const PATHS = [
  '/api/message/messages/:id/report',
  '/ai-agent/api/shared-templates/:id/report',
  '/ai-agent/api/shared-skill-templates/:id/report',
  ...['board', 'calendar', 'dataset'].map((kind) => `/custom-data/api/${kind}-views/templates/:id/report`),
];

export const reportRoutes: Route[] = PATHS.map((path) => ({
  method: 'POST',
  path,
  // content is the path that was asked for, with the real id in it, so reports of two messages
  // count as different.
  answer({ path: content, person, body }, { tables }) {
    const { reason, note } = body;
    // hasOwn skips inherited keys; with `in`, a reason such as 'toString' would pass.
    if (typeof reason !== 'string' || !Object.hasOwn(REASONS, reason))
      return invalid({ reason: ['請選一個理由。'] });
    // Nobody closes a report here: the first one stays open.
    const mine = { personId: person.id, content };
    if (tables.contentReports.where(mine).length > 0) return refusal(409, '你已經檢舉過，我們正在處理。');
    tables.contentReports.put({
      id: randomUUID(),
      ...mine,
      reason,
      note: typeof note === 'string' ? note : null,
    });
    return { body: { message: '謝謝你告訴我們，我們會在 24 小時內處理。' } };
  },
}));
