/** The apps of the workspace. Each name is the first part of the app's addresses. */
export const WORKSPACE_APP_NAMES = [
  'board',
  'calendar',
  'dataset',
  'document',
  'conversation',
  'ai-agent',
  'workflow',
  'media-editor',
  'coding',
  'settings',
] as const;

export type WorkspaceAppName = (typeof WORKSPACE_APP_NAMES)[number];

export function isWorkspaceAppName(value: unknown): value is WorkspaceAppName {
  return (WORKSPACE_APP_NAMES as readonly unknown[]).includes(value);
}
