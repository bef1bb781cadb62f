import { exportTable } from '@velmora/core/custom-table/transfer/transfer-requests';
import type { ExportPeople } from '@velmora/core/custom-table/transfer/transfer-words';
import { outcomeOf, type RequestOutcome } from '@velmora/core/http/request-outcome';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { useHttpClient } from '../../http/http-client-context';

/**
 * Requests the address of the table's CSV file. Save it with `saveAddress`, because the window must not navigate to it.
 */
export function useTableExport(
  tableId: string,
  view: ViewRef | null,
): (people: ExportPeople) => Promise<RequestOutcome<string>> {
  const http = useHttpClient();
  return (people) => outcomeOf('exporting a table', () => exportTable(http, tableId, view, people));
}
