/** A page's time in milliseconds, or null when it cannot be read. Synced rows hold UTC times without a zone. */
export function parsePageTime(text: string | null | undefined): number | null {
  if (!text) return null;
  const iso = text.replace(' ', 'T');
  const time = Date.parse(/T[\d:.]+$/.test(iso) ? `${iso}Z` : iso);
  return Number.isNaN(time) ? null : time;
}
