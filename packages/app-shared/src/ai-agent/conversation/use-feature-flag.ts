import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

/** Whether the site has turned this Feature Flag on for the person. */
export function useFeatureFlag(name: string): boolean {
  return useWorkspaceServices()?.features.includes(name) ?? false;
}
