import { TrashedRowBox } from '@velmora/app-shared/custom-data-modal/dialogs/trashed-row-box';
import { useTrashedRow } from '@velmora/hooks/custom-data/trashed-row-box';
import { useDataset } from '../dataset-context';

/** Every box that stands over the grid. */
export function DatasetOverlays() {
  const { trashedBox } = useDataset().stores;
  const row = useTrashedRow(trashedBox);
  const { close, restore, forceDelete } = trashedBox.getState();
  return row && <TrashedRowBox row={row} onClose={close} onRestore={restore} onForceDelete={forceDelete} />;
}
