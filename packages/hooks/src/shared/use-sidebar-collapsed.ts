import { usePersistedFlag } from './use-persisted-flag';

/** Whether the sidebar of one app is collapsed. */
export function useSidebarCollapsed(storageKey: string): [collapsed: boolean, save: (next: boolean) => void] {
  return usePersistedFlag(`${storageKey}Collapsed`, () => false);
}
