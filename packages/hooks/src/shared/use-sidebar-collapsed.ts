import { usePersistedFlag } from './use-persisted-flag';

export function useSidebarCollapsed(storageKey: string): [collapsed: boolean, save: (next: boolean) => void] {
  return usePersistedFlag(`${storageKey}Collapsed`, () => false);
}
