import { useTrashedRow, type TrashedRowBoxStore } from '@velmora/hooks/custom-data/trashed-row-box';
import { TrashedRowBox } from './trashed-row-box';

/** The box of the row in the 垃圾桶 that a page has open, if there is one. */
export function OpenTrashedRow({ box }: { box: TrashedRowBoxStore }) {
  const row = useTrashedRow(box);
  const { close, restore, forceDelete } = box.getState();
  return row && <TrashedRowBox row={row} onClose={close} onRestore={restore} onForceDelete={forceDelete} />;
}
