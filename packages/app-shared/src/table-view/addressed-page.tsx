import { useState, type Context, type ReactNode } from 'react';
import { Navigate, useLocation } from 'react-router';
import { useQueryClient } from '@tanstack/react-query';
import { readPagePath } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { unsavedRowsOf } from '@velmora/hooks/custom-data/unsaved-rows/unsaved-rows';
import { useTableList } from '@velmora/hooks/custom-table/use-table-list';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useClipboard, useLocalMemory } from '@velmora/hooks/platform/platform-context';
import type { ViewPageParts } from '@velmora/hooks/table-view/view-page-parts';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';

/** One visit to a page of views. */
export interface Visit<Stores> {
  stores: Stores;
  /** Starts the visit again, after its tables and views could not be read. */
  startAnew(): void;
}

interface PageVisitProps<Stores> {
  context: Context<Visit<Stores> | null>;
  /** Called at the start of each visit. */
  createStores: (parts: ReturnType<typeof useViewPageParts>) => Stores;
  children: ReactNode;
}

/** Shows a page of views at its own addresses. An unknown address is redirected to a known one. */
export function AddressedPage<Stores>({ page, ...visit }: PageVisitProps<Stores> & { page: TableViewKind }) {
  const { pathname, search, hash } = useLocation();
  const path = readPagePath(page, pathname);
  const [visitCount, setVisitCount] = useState(0);
  if (path.kind === 'none') return null;
  return (
    <>
      {path.kind === 'redirect' && <Navigate replace to={{ pathname: path.to, search, hash }} />}
      {/* This also stays mounted during a redirect, because the page's stores would otherwise be created again. */}
      <PageVisit key={visitCount} {...visit} startAnew={() => setVisitCount(visitCount + 1)} />
    </>
  );
}

function PageVisit<Stores>(props: PageVisitProps<Stores> & Pick<Visit<Stores>, 'startAnew'>) {
  const { context: VisitContext, createStores, startAnew, children } = props;
  const parts = useViewPageParts();
  const [visit] = useState(() => ({ stores: createStores(parts), startAnew }));
  return <VisitContext value={visit}>{children}</VisitContext>;
}

/** The services that the stores of a page of views need. */
function useViewPageParts() {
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
    isOnline: () => (connectivity?.forRows ?? connectivity)?.isOnline() ?? true,
  } satisfies ViewPageParts;
}
