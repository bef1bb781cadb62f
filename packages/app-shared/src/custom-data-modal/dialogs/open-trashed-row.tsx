import { useTrashedRow, type TrashedRowBoxStore } from '@velmora/hooks/custom-data/trashed-row-box';
import { TrashedRowBox } from './trashed-row-box';

/** Shows the row in the 垃圾桶 that is open on the page, if any. */
export function OpenTrashedRow({ box }: { box: TrashedRowBoxStore }) {
  const row = useTrashedRow(box);
  const { close, restore, forceDelete } = box.getState();
  return row && <TrashedRowBox row={row} onClose={close} onRestore={restore} onForceDelete={forceDelete} />;
}
