/*
 * Wraps the frame in the leave scope and the addressed page, which receives the context and the
 * store factory that the frame depends on.
 */
import { AddressedPage } from '@velmora/app-shared/table-view/addressed-page';
import { createDatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { PageLeaveScope } from '@velmora/hooks/live-body/page-leave-scope';
import { DatasetContext } from './dataset-context';
import { DatasetFrame } from './frame/dataset-frame';

const DatasetApp = () => (
  <PageLeaveScope>
    <AddressedPage page="dataset" context={DatasetContext} createStores={createDatasetStores}>
      <DatasetFrame />
    </AddressedPage>
  </PageLeaveScope>
);

export default DatasetApp;
