import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

/** `onNewView` is null while no view can be made. */
export function NoDatasetView({ onNewView }: { onNewView: (() => void) | null }) {
  return (
    <div
      data-test="dataset-empty"
      className="flex h-full flex-col items-center justify-center gap-3 px-4 text-center text-sm text-muted"
    >
      <Icon name="table" className="text-xl" />
      <p>{GRID_WORDS.noView}</p>
      {onNewView && (
        <Button variant="outline" data-test="dataset-empty-new-view" onClick={onNewView}>
          <Icon name="plus" />
          新增資料集
        </Button>
      )}
    </div>
  );
}
