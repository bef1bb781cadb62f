import { useQuery } from '@tanstack/react-query';
import type { KeptViewCopy, KeptViewKind, KeptViews } from '@velmora/sync/custom-table/kept-views';

/** The copies that the device keeps of these views. Null while they are read, and online, where nobody needs them. */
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
