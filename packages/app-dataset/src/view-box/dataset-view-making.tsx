import { ViewMaking } from '@velmora/app-shared/table-view/making/view-making';
import { ViewBox } from '@velmora/app-shared/table-view/view-box/view-box';
import { VIEW_WORDS } from '@velmora/core/table-view/view-words';
import type { DatasetMaking } from './use-dataset-making';

/** A view that is not saved yet can neither be deleted nor published. */
const nothingToTake = () => {};

export const DatasetViewMaking = (making: DatasetMaking) => (
  <ViewMaking
    {...making}
    word={VIEW_WORDS.dataset}
    templates="dataset"
    renderBox={({ table }, close, onSaved) => (
      <ViewBox<'dataset'>
        kind="dataset"
        view={null}
        table={table}
        onSaved={onSaved}
        onDeleted={nothingToTake}
        onPublished={nothingToTake}
        onClose={close}
      />
    )}
  />
);
