import { useQuery } from '@tanstack/react-query';
import type { KeptViewCopy, KeptViewKind, KeptViews } from '@velmora/sync/custom-table/kept-views';

/**
 * The copies of these views on the device. Null while they are read, and when online, because they are not needed then.
 */
export function useKeptCopies(
  keptViews: Pick<KeptViews, 'readCopies'> | null,
  kind: KeptViewKind,
  viewIds: readonly string[],
  offline: boolean,
): readonly KeptViewCopy[] | null {
  const { data } = useQuery({
    queryKey: ['table-view', 'kept-copies', kind],
    queryFn: () => keptViews!.readCopies(kind),
    enabled: offline && keptViews !== null,
  });
  return (offline && data?.filter(({ viewId }) => viewIds.includes(viewId))) || null;
}
