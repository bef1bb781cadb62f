/** The tabs of the settings page in their groups, in the order in which every list draws them. */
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

export type SettingsTab = (typeof SETTINGS_TAB_GROUPS)[number]['tabs'][number]['value'];

export function settingsPath(tab: SettingsTab): string {
  return `/settings/${tab}`;
}
