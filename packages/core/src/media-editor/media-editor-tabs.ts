/** The last part of a tab's address. */
export type MediaEditorTab = 'image' | 'theme' | 'editor' | 'video' | 'asset' | 'collection';

/** The tabs with a number in the sidebar. The image editor has none. */
export type TabCountKey = Exclude<MediaEditorTab, 'editor'>;

export interface MediaEditorTabRow {
  tab: MediaEditorTab;
  label: string;
  count?: TabCountKey;
}

export interface MediaEditorTabGroup {
  title: string;
  icon: 'picture' | 'bookmark';
  tabs: readonly MediaEditorTabRow[];
}

/** The groups in the sidebar from top to bottom. */
export const MEDIA_EDITOR_TAB_GROUPS: readonly MediaEditorTabGroup[] = [
  {
    title: 'AI 圖像',
    icon: 'picture',
    tabs: [
      { tab: 'image', label: '圖像工作台', count: 'image' },
      { tab: 'theme', label: '圖像主題', count: 'theme' },
      { tab: 'editor', label: '圖像編輯器' },
      { tab: 'video', label: '影像工作台', count: 'video' },
    ],
  },
  {
    title: '資源',
    icon: 'bookmark',
    tabs: [
      { tab: 'asset', label: '資源', count: 'asset' },
      { tab: 'collection', label: '蒐藏庫', count: 'collection' },
    ],
  },
];

const MEDIA_EDITOR_TABS: readonly MediaEditorTab[] = MEDIA_EDITOR_TAB_GROUPS.flatMap(({ tabs }) =>
  tabs.map(({ tab }) => tab),
);

export const DEFAULT_MEDIA_EDITOR_TAB: MediaEditorTab = 'image';

/** Former names of tabs, because there are still links to them. */
export const FORMER_TAB_WORDS: ReadonlyMap<string, MediaEditorTab> = new Map([['material', 'asset']]);

export const isMediaEditorTab = (word: string): word is MediaEditorTab =>
  (MEDIA_EDITOR_TABS as readonly string[]).includes(word);
