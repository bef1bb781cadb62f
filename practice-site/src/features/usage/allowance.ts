/*
 * Sums a person's point charges for the current week and month and sets them against the limits of
 * a paid or free level. Nothing is carried over between periods, since each call adds up the rows
 * again.
 */
import type { PointAllowance, PointStanding } from '@velmora/core/settings/usage/usage-requests';
import type { Site } from '../../kit/site';
import type { PersonRow } from '../../shared/people';

/** In thousandths of a point. */
const LIMITS = { paid: { week: 100_000, month: 300_000 }, free: { week: 5000, month: 10_000 } };

const DAY = 24 * 60 * 60 * 1000;
const TAIPEI = 8 * 60 * 60 * 1000;

export function allowanceOf(site: Site, { id, levelLabel, levelIsPaid }: PersonRow): PointAllowance {
  const limits = levelIsPaid ? LIMITS.paid : LIMITS.free;
  // The clock of Taipei, read as if it were UTC.
  const now = new Date(site.now() + TAIPEI);
  // The Monday of this week: Sunday gives (0 + 6) % 7 = 6 days back, Monday gives 0. On Sunday the
  // 3rd this is -3, which Date.UTC rolls into the month before.
  const monday = now.getUTCDate() - ((now.getUTCDay() + 6) % 7);
  // Takes the 8 hours off again to get the real instant. In December, month + 1 is 12, which
  // becomes January of the next year.
  const midnight = (month: number, day: number) => Date.UTC(now.getUTCFullYear(), month, day) - TAIPEI;
  const month = now.getUTCMonth();

  const standing = (from: number, until: number, limit: number): PointStanding => {
    const used = site.tables.pointCharges
      .where({ personId: id })
      .filter(({ openedAt }) => Date.parse(openedAt) >= from)
      .reduce((sum, { charge }) => sum + (charge ?? 0), 0);
    return { used, limit, used_up: used >= limit, starts_again_words: dayWords(until) };
  };
  const week = midnight(month, monday);
  return {
    level: { label: levelLabel, top: levelIsPaid },
    week: standing(week, week + 7 * DAY, limits.week),
    month: standing(midnight(month, 1), midnight(month + 1, 1), limits.month),
  };
}

const dayWords = (time: number) =>
  new Date(time).toLocaleDateString('zh-TW', {
    timeZone: 'Asia/Taipei',
    month: 'long',
    day: 'numeric',
    weekday: 'short',
  });
