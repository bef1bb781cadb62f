import type { PracticeSite } from '../../practice-site/src/practice-site';

/** What a site may do to a person in the middle of their work. Each returns what makes it well again. */
export const SITE_MOODS: Record<string, (site: PracticeSite) => () => void> = {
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
  'refusing changes': (site) => {
    const ends = ['POST', 'PATCH', 'PUT', 'DELETE'].map((method) =>
      site.disturb({ method, answer: { status: 500 } }),
    );
    return () => ends.forEach((end) => end());
  },
};
