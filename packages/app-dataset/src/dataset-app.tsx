import { AddressedPage } from '@velmora/app-shared/table-view/addressed-page';
import { useViewPageEnvironment } from '@velmora/app-shared/table-view/use-view-page-environment';
import { createDatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { PageLeaveScope } from '@velmora/hooks/live-body/page-leave-scope';
import { useState } from 'react';
import { DatasetContext } from './dataset-context';
import { DatasetFrame } from './frame/dataset-frame';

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
  const environment = useViewPageEnvironment();
  const [dataset] = useState(() => ({ stores: createDatasetStores(environment), startAnew }));
  return (
    <DatasetContext value={dataset}>
      <DatasetFrame />
    </DatasetContext>
  );
}
