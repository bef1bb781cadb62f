import type { IconName } from '../look/icons';

export interface NavigationApp {
  label: string;
  href: string;
  icon: IconName;
}

/** The apps in the navigation, in their order. */
export const NAVIGATION_APPS: readonly NavigationApp[] = [
  { label: 'AI Agent', href: '/ai-agent', icon: 'ai' },
  { label: '對話', href: '/conversation', icon: 'message' },
  { label: '看板', href: '/board', icon: 'board' },
  { label: '行事曆', href: '/calendar', icon: 'calendar' },
  { label: '資料集', href: '/dataset', icon: 'table' },
  { label: '文檔', href: '/document', icon: 'document' },
  { label: '媒體編輯', href: '/media-editor', icon: 'picture' },
  { label: '工作流', href: '/workflow', icon: 'workflow' },
];

/** The last app in the navigation, for clients that have it. */
export const CODING_NAVIGATION_APP: NavigationApp = { label: '程式開發', href: '/coding', icon: 'code' };

export function isCurrentNavigationApp(currentPath: string, href: string): boolean {
  return currentPath === href || currentPath.startsWith(`${href}/`);
}
