import { useQuery } from '@tanstack/react-query';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { readViewTemplates } from '@velmora/core/table-view/view-requests';
import { useHttpClient } from '../../http/http-client-context';
import { viewTemplatesKey } from '../view-list';

/** The templates for new views of this kind, in the order of the site. */
export function useViewTemplates(kind: TableViewKind) {
  const http = useHttpClient();
  return useQuery({ queryKey: viewTemplatesKey(kind), queryFn: () => readViewTemplates(http, kind) });
}
