/**
 * Pairs each reason's stored value with its label. The type and the guard below derive from this
 * list, so a new entry extends both.
 */
export const REPORT_REASONS = [
  { value: 'harassment', label: '騷擾或霸凌' },
  { value: 'sexual', label: '色情或不當內容' },
  { value: 'hate', label: '仇恨或暴力' },
  { value: 'spam', label: '垃圾訊息或詐騙' },
  { value: 'rights', label: '侵害他人權利' },
  { value: 'other', label: '其他' },
] as const;

export type ReportReason = (typeof REPORT_REASONS)[number]['value'];

export const isReportReason = (value: string): value is ReportReason =>
  REPORT_REASONS.some((reason) => reason.value === value);
