import { useQueryClient } from '@tanstack/react-query';
import { unsavedRowsOf } from '@velmora/hooks/custom-data/unsaved-rows/unsaved-rows';
import { useTableList } from '@velmora/hooks/custom-table/use-table-list';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useClipboard, useLocalMemory } from '@velmora/hooks/platform/platform-context';
import type { ViewPageParts } from '@velmora/hooks/table-view/view-page-parts';

const LIN = { id: 'lin', name: '林怡君' };

/** For a hook or a part of a screen: the parts for the stores of a page of views, without toasts. */
export const useTestedViewPage = () =>
  ({
    http: useHttpClient(),
    queryClient: useQueryClient(),
    tableList: useTableList(),
    unsaved: unsavedRowsOf(usePageServices()),
    memory: useLocalMemory(),
    currentUser: LIN,
    clipboard: useClipboard(),
  }) satisfies ViewPageParts;
