/*
 * Gathers the services that a page of views hands to its stores from several React hooks and
 * returns them as one object. The workspace services may be absent; then `toast` is undefined and
 * the online check falls back to a default.
 */
import { useQueryClient } from '@tanstack/react-query';
import { unsavedRowsOf } from '@velmora/hooks/custom-data/unsaved-rows/unsaved-rows';
import { useTableList } from '@velmora/hooks/custom-table/use-table-list';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useClipboard, useLocalMemory } from '@velmora/hooks/platform/platform-context';
import type { ViewPageEnvironment } from '@velmora/hooks/table-view/view-page-environment';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

/** The services that the stores of a page of views need. */
export function useViewPageEnvironment() {
  const services = useWorkspaceServices();
  const connectivity = services?.connectivity;
  return {
    http: useHttpClient(),
    queryClient: useQueryClient(),
    tableList: useTableList(),
    unsaved: unsavedRowsOf(usePageServices()),
    memory: useLocalMemory(),
    currentUser: useWorkspacePage().pageData.currentUser,
    toast: services?.toast,
    clipboard: useClipboard(),
    // `isOnline()` is asked anew on each call. The `forRows` connectivity wins over the general
    // one, and with neither of them the answer is true.
    isOnline: () => (connectivity?.forRows ?? connectivity)?.isOnline() ?? true,
  } satisfies ViewPageEnvironment;
}
