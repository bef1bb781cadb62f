import { reportEndpoints } from '@velmora/core/report/report-requests';
import { defineFeature } from '../../kit/feature';
import { refusal } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { requireReportableMessage } from '../conversation/reportable-message';

declare module '../../kit/feature' {
  interface SiteRows {
    contentReports: ContentReportRow;
  }
}

export interface ContentReportRow {
  id: string;
  personId: string;
  /** The address under which the content was reported. */
  content: string;
  reason: string;
  note: string | null;
}

export default defineFeature({
  routes: Object.values(reportEndpoints).map((report) =>
    serve(report, ({ url, params, person, body }, { tables }) => {
      if (report === reportEndpoints.message) requireReportableMessage(tables, person.id, params.id);
      // This site never closes a report, so the same person cannot report the same content twice.
      const mine = { personId: person.id, content: url.pathname };
      if (tables.contentReports.find(mine)) return refusal(409, '你已經檢舉過，我們正在處理。');
      tables.contentReports.add({ ...mine, ...body });
      return { message: '謝謝你告訴我們，我們會在 24 小時內處理。' };
    }),
  ),
});
