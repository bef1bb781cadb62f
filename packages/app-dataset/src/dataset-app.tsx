import { AddressedPage } from '@velmora/app-shared/table-view/addressed-page';
import { useViewPageEnvironment } from '@velmora/app-shared/table-view/use-view-page-environment';
import { createPageCellSaves } from '@velmora/hooks/dataset/cells/cell-saves';
import { createDatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { PageLeaveScope } from '@velmora/hooks/live-body/page-leave-scope';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { oncePerPage } from '@velmora/sync/web/once-per-page';
import { useState } from 'react';
import { DatasetContext } from './dataset-context';
import { DatasetFrame } from './frame/dataset-frame';

const cellSavesOf = oncePerPage(createPageCellSaves);

export default function DatasetApp() {
  const [visit, setVisit] = useState(0);
  return (
    <AddressedPage page="dataset">
      <PageLeaveScope>
        <DatasetVisit key={visit} startAnew={() => setVisit(visit + 1)} />
      </PageLeaveScope>
    </AddressedPage>
  );
}

function DatasetVisit({ startAnew }: { startAnew: () => void }) {
  const environment = { ...useViewPageEnvironment(), pageCellSaves: cellSavesOf(usePageServices()) };
  const [dataset] = useState(() => ({ stores: createDatasetStores(environment), startAnew }));
  return (
    <DatasetContext value={dataset}>
      <DatasetFrame />
    </DatasetContext>
  );
}
