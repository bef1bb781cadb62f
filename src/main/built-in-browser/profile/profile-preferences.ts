import { readFile } from 'node:fs/promises';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { parsedJson } from '@velmora/core/json/parsed-json';
import { writeSmallFile } from '../../files/write-small-file';

/** The settings that a new profile starts with. */
export const profilePreferences = () => ({ bookmark_bar: { show_on_all_tabs: true } });

/** Shows the bookmarks bar and keeps every other setting. A file that Chrome cannot have written is left as it is. */
export async function showTheBookmarksBar(preferencesPath: string): Promise<void> {
  const settings = parsedJson(await readFile(preferencesPath, 'utf8').catch(() => ''));
  if (!isPlainRecord(settings)) return;
  const bar = isPlainRecord(settings.bookmark_bar) ? settings.bookmark_bar : {};
  if (bar.show_on_all_tabs === true) return;
  const changed = { ...settings, bookmark_bar: { ...bar, show_on_all_tabs: true } };
  await writeSmallFile(preferencesPath, JSON.stringify(changed));
}
