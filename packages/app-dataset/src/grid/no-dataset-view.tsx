/*
 * Fills the place of the grid with a centred icon and message, and adds a button for a new view
 * below them only if the caller passes `onNewView`.
 */
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

interface NoDatasetViewProps {
  line: string;
  /** Null if no view can be created. */
  onNewView: (() => void) | null;
}

export function NoDatasetView({ line, onNewView }: NoDatasetViewProps) {
  return (
    <div
      data-test="dataset-empty"
      className="flex h-full flex-col items-center justify-center gap-3 px-4 text-center text-sm text-muted"
    >
      <Icon name="table" className="text-xl" />
      <p>{line}</p>
      {onNewView && (
        <Button variant="outline" data-test="dataset-empty-new-view" onClick={onNewView}>
          <Icon name="plus" />
          新增資料集
        </Button>
      )}
    </div>
  );
}
