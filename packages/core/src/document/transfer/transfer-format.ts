import { shownPageTitle } from '../page-title';

export type TransferFormat = 'markdown' | 'json';

export const FORMAT_OPTIONS: readonly { value: TransferFormat; label: string }[] = [
  { value: 'markdown', label: 'Markdown' },
  { value: 'json', label: 'JSON' },
];

/** The title without characters that are not allowed in a file name or would mean a folder. */
export function exportFileName(title: string, format: TransferFormat): string {
  const safe = title.replace(/[\\/:*?"<>|\p{Cc}]+/gu, ' ').replace(/^[\s.]+/, '');
  const name = Array.from(safe).slice(0, 60).join('').trim();
  return `${shownPageTitle(name)}.${format === 'json' ? 'json' : 'md'}`;
}

export const importFormatOfFile = (name: string): TransferFormat =>
  /\.json$/i.test(name) ? 'json' : 'markdown';
