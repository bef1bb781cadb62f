import { siteNow } from '@velmora/core/time/site-time';
import { formatFullTime } from '@velmora/core/time/time-words';
import { parsePageTime } from '@velmora/core/document/page-time';
import { relativeFromNow } from '@velmora/core/time/relative-time';

/** Returns who created a page and when, or null if neither is known. `exact` is the full time, for a tooltip. */
export function pageCreatedWords(creatorName: string | null, createdAt: string | null) {
  const time = parsePageTime(createdAt);
  if (time === null) return creatorName ? { line: `由 ${creatorName} 建立`, exact: null } : null;
  const iso = new Date(time).toISOString();
  const when = `建立於 ${relativeFromNow(iso, siteNow())}`;
  return { line: creatorName ? `由 ${creatorName} ${when}` : when, exact: formatFullTime(iso) };
}
