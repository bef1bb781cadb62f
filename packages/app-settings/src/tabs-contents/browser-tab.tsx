/*
 * Shows the list of site allowances, which `ListTable` finds by its address.
 */
import { ListTable } from '@velmora/app-shared/list-table/list-table';
import { SITE_ALLOWANCE_LIST_ADDRESS } from '@velmora/core/settings/site-allowance-list-address';

export function BrowserTab() {
  return <ListTable address={SITE_ALLOWANCE_LIST_ADDRESS} />;
}
