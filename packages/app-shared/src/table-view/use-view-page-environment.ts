import { useQueryClient } from '@tanstack/react-query';
import { useTableList } from '@velmora/hooks/custom-table/use-table-list';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { useClipboard, useLocalMemory } from '@velmora/hooks/platform/platform-context';
import type { ViewPageEnvironment } from '@velmora/hooks/table-view/view-page-environment';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

/** The services that the stores of a page of views need. */
export function useViewPageEnvironment() {
  const services = useWorkspaceServices();
  return {
    http: useHttpClient(),
    queryClient: useQueryClient(),
    tableList: useTableList(),
    memory: useLocalMemory(),
    currentUser: useWorkspacePage().pageData.currentUser,
    toast: services?.toast,
    clipboard: useClipboard(),
    isOnline: () => services?.connectivity?.isOnline() ?? true,
  } satisfies ViewPageEnvironment;
}
