import { failedWords } from '@velmora/core/http/failure-lines';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { viewOrderNotSavedLine } from '@velmora/core/table-view/view-words';
import { useViewOrderSaver } from '@velmora/hooks/table-view/view-order-saver';
import { useRefusalToast } from '../toast/use-refusal-toast';

/** Returns the function that saves the order of the views after a drag in the sidebar. */
export function useViewOrderDrag(kind: TableViewKind): (ids: string[]) => void {
  const saver = useViewOrderSaver(kind);
  const toast = useRefusalToast();
  return (ids) => {
    saver
      .place(ids)
      .catch((error: unknown) => toast(failedWords(error, viewOrderNotSavedLine(VIEW_WORDS[kind]))));
  };
}
