import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';

/** A failed read of the rows, or a failed save. */
export function ErrorLine() {
  const { errorLine } = useDataset().stores;
  const text = useStore(errorLine.store, (state) => state.text);
  if (text === '') return null;
  return (
    <div
      role="alert"
      data-test="dataset-error-line"
      className="flex shrink-0 items-center gap-2 border-b border-line bg-danger-wash py-1 pr-2 pl-4 text-danger-ink"
    >
      <Icon name="alert" />
      <p className="min-w-0 flex-1">{text}</p>
      <IconButton label={GRID_WORDS.closeNotice} onClick={errorLine.clear}>
        <Icon name="x" />
      </IconButton>
    </div>
  );
}
