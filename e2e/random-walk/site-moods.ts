import { formulaEndpoints } from '@velmora/core/custom-table/formula/formula-endpoints';
import { nodeFormEndpoints } from '@velmora/core/workflow/node-form/node-form-endpoints';
import type { PracticeSite } from '../../practice-site/src/practice-site';

/** These requests only read, although they are sent with POST. */
const READS_BY_POST = [
  nodeFormEndpoints.nodeInput,
  nodeFormEndpoints.fieldOptions,
  nodeFormEndpoints.fieldColumns,
  formulaEndpoints.check,
];

/** The troubles that a site may have while a person works. Each function returns the one that ends the trouble. */
export const SITE_MOODS = {
  slow: (site) => site.disturb({ lateMs: 400 }),
  unavailable: (site) => site.disturb({ answer: { status: 503 } }),
  gone(site) {
    const comeBack = site.disturb({ cut: true });
    site.sync.pause();
    site.live.cut();
    return () => {
      comeBack();
      site.sync.resume();
    };
  },
  'busy with others': (site) =>
    site.disturb({ answer: { status: 429, body: { message: 'Too Many Attempts.' } } }),
  'losing responses': (site) => site.disturb({ method: 'POST', loseResponse: true }),
  forbidding: (site) => site.disturb({ answer: { status: 403, body: { message: 'Forbidden' } } }),
  'refusing changes': (site) => site.disturb({ picks: writes, answer: { status: 500 } }),
  /** The site still does everything that it is asked, so the person must not notice anything. */
  'losing some responses': (site) => site.disturb({ picks: oneWriteInThree(), loseResponse: true }),
  /** The page must not say that there is nothing if it could not read it. */
  'failing to read': (site) => {
    const fails = { lateMs: 700, answer: { status: 503 } };
    const stops = [
      site.disturb({ method: 'GET', ...fails }),
      ...READS_BY_POST.map(({ path }) => site.disturb({ path, ...fails })),
    ];
    return () => stops.forEach((stop) => stop());
  },
} satisfies Record<string, (site: PracticeSite) => () => void>;

export type SiteMood = keyof typeof SITE_MOODS;

const writes = (method: string) => method !== 'GET' && method !== 'OPTIONS';

/** Never picks the same request twice in a row. */
function oneWriteInThree(): (method: string, path: string) => boolean {
  const lost = new Set<string>();
  let count = 0;
  return (method, path) => {
    const request = `${method} ${path}`;
    if (!writes(method) || lost.delete(request) || count++ % 3 > 0) return false;
    lost.add(request);
    return true;
  };
}
