export interface Bookmark {
  readonly title: string;
  readonly url: string;
}

/** The bookmarks of a new profile. The person may change them like any others. */
export const builtInBookmarks = (siteAddress: string): Bookmark[] => [
  { title: 'Velmora', url: new URL('/', siteAddress).href },
  { title: 'Google', url: 'https://www.google.com/' },
  { title: 'Gmail', url: 'https://mail.google.com/' },
  { title: 'YouTube', url: 'https://www.youtube.com/' },
  { title: 'Google 地圖', url: 'https://www.google.com/maps' },
  { title: 'Google 雲端硬碟', url: 'https://drive.google.com/' },
  { title: 'Google 日曆', url: 'https://calendar.google.com/' },
];

/** The keys, names and GUIDs are Chrome's own. */
const PERMANENT_FOLDERS = [
  { key: 'bookmark_bar', name: 'Bookmarks bar', guid: '0bc5d13f-2cba-5d74-951f-3f233fe6c908' },
  { key: 'other', name: 'Other bookmarks', guid: '82b081ec-3dd3-529c-8475-ab6c344590dd' },
  { key: 'synced', name: 'Mobile bookmarks', guid: '4cf2e351-0e85-532b-bb37-df045d8f8d0f' },
];

/** The text of Chrome's Bookmarks file. It has no checksum: Chrome keeps the bookmarks and adds its own. */
export function profileBookmarks(bookmarks: readonly Bookmark[], now: number, newGuid: () => string): string {
  const dates = { date_added: chromeTimeOf(now), date_last_used: '0' };
  const onTheBar = bookmarks.map(({ title, url }, place) => ({
    ...dates,
    guid: newGuid(),
    id: String(PERMANENT_FOLDERS.length + 1 + place),
    name: title,
    type: 'url',
    url,
  }));
  const roots = PERMANENT_FOLDERS.map(({ key, name, guid }, place) => [
    key,
    {
      children: key === 'bookmark_bar' ? onTheBar : [],
      ...dates,
      date_modified: '0',
      guid,
      id: String(place + 1),
      name,
      type: 'folder',
    },
  ]);
  return JSON.stringify({ roots: Object.fromEntries(roots), version: 1 });
}

/** Chrome counts microseconds since the year 1601, and a `number` cannot hold that many exactly. */
const chromeTimeOf = (ms: number) => String(BigInt(Math.round(ms) - Date.UTC(1601, 0, 1)) * 1000n);
