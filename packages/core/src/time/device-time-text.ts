/** "2026-11-29 09:30:05", on a 24-hour clock in the device's own time zone. */
export function deviceTimeText(moment: Date, dateSeparator: '-' | '/' = '-'): string {
  const date = [padded(moment.getFullYear(), 4), padded(moment.getMonth() + 1), padded(moment.getDate())];
  const time = [padded(moment.getHours()), padded(moment.getMinutes()), padded(moment.getSeconds())];
  return `${date.join(dateSeparator)} ${time.join(':')}`;
}

const padded = (count: number, digits = 2) => String(count).padStart(digits, '0');
