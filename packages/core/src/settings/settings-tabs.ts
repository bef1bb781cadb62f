/** The groups of tabs in the settings, in their order. */
export const SETTINGS_TAB_GROUPS = [
  {
    title: '帳號',
    tabs: [
      { value: 'preferences', label: '偏好' },
      { value: 'voice', label: '聲音' },
      { value: 'notifications', label: '通知' },
      { value: 'usage', label: '用量' },
      { value: 'api-access', label: 'API 存取' },
    ],
  },
  { title: '工作空間', tabs: [{ value: 'projects', label: '專案' }] },
  {
    title: '應用程式',
    tabs: [
      { value: 'conversation', label: '對話' },
      { value: 'calendar', label: '行事曆' },
      { value: 'credentials', label: '憑證' },
      { value: 'variables', label: '變數' },
      { value: 'chat-channels', label: '聊天頻道' },
      { value: 'tables', label: '資料表' },
    ],
  },
  {
    title: 'AI Agent',
    tabs: [
      { value: 'agent', label: 'AI Agent' },
      { value: 'skill', label: '技能' },
      { value: 'mcp', label: 'MCP' },
      { value: 'coding-environment', label: '任務環境' },
      { value: 'coding', label: '程式開發' },
      { value: 'browser', label: '瀏覽器' },
      { value: 'memory', label: '記憶' },
    ],
  },
] as const;

/**
 * Derived from the groups above, so a tab added there is at once a valid value here.
 */
export type SettingsTab = (typeof SETTINGS_TAB_GROUPS)[number]['tabs'][number]['value'];

export function settingsPath(tab: SettingsTab): string {
  return `/settings/${tab}`;
}

/**
 * The flat list keeps the order of the groups. The return type is written out because the tabs of
 * each group have a different literal type.
 */
export const SETTINGS_TABS = SETTINGS_TAB_GROUPS.flatMap(
  ({ tabs }): readonly { value: SettingsTab; label: string }[] => tabs,
);

/**
 * The page that '/settings' is redirected to. It must be one of the tabs above, which settingsPath
 * checks at compile time.
 */
export const DEFAULT_SETTINGS_TAB = 'preferences';

/**
 * These values are the last part of a path and are compared exactly by readUsage.
 */
export const USAGE_TABS = [
  { value: 'overview', label: '總覽' },
  { value: 'ai-spend-calls', label: 'AI 用量' },
  { value: 'api-spend-calls', label: 'API 用量' },
  { value: 'prices', label: '價格表' },
] as const;

export type UsageTab = (typeof USAGE_TABS)[number]['value'];

export const DEFAULT_USAGE_TAB = 'overview';

/**
 * Renaming a value makes its old address unreadable, unless the old word is added to
 * REMOVED_PROJECT_TABS, which sends it to the default tab.
 */
export const PROJECT_TABS = [
  { value: 'profile', label: '專案' },
  { value: 'members', label: '成員' },
  { value: 'roles', label: '角色' },
  { value: 'ai-agent', label: 'AI Agent' },
] as const;

export type ProjectTab = (typeof PROJECT_TABS)[number]['value'];

export const DEFAULT_PROJECT_TAB = 'profile';

/**
 * Compares exactly, so 'Voice' and '' are refused. Takes unknown, which lets callers pass a value
 * of any type.
 */
export function isSettingsTab(word: unknown): word is SettingsTab {
  return SETTINGS_TABS.some(({ value }) => value === word);
}

/**
 * Gives an empty text for a word that is not a tab.
 */
export function settingsTabLabel(tab: string): string {
  return SETTINGS_TABS.find(({ value }) => value === tab)?.label ?? '';
}

export function usagePath(usageTab: UsageTab = DEFAULT_USAGE_TAB): string {
  return `${settingsPath('usage')}/${usageTab}`;
}

/**
 * The id is inserted as it is. readSettingsAddress only recognises the path again if the id
 * matches ROW_ID_PATTERN.
 */
export function projectDetailPath(projectId: string, projectTab: ProjectTab = DEFAULT_PROJECT_TAB): string {
  return `${settingsPath('projects')}/${projectId}/${projectTab}`;
}
