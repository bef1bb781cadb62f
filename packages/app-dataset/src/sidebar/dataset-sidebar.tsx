import { TablePlaceGroups } from '@velmora/app-shared/table-view/table-place-groups';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { cornerRoomClass } from '@velmora/core/layout/corner-room';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import { newViewLabel, OFFLINE_VIEW_WORDS, VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { datasetNewRow } from '@velmora/hooks/dataset/page/dataset-new-row';
import type { PickedDatasetView } from '@velmora/hooks/dataset/page/picked-view';
import { CreateRoundButton } from '@velmora/ui/button/create-round-button';
import { Icon } from '@velmora/ui/button/icon';
import { SidebarSkeleton } from '@velmora/app-shared/table-view/sidebar-skeleton';

export interface DatasetSidebarProps {
  /** The views are read for the first time. */
  loading: boolean;
  /** They could not be read, which the main area says. */
  failed?: boolean;
  views: readonly DatasetView[];
  projects: readonly PlaceProject[];
  shown: Pick<PickedDatasetView, 'view' | 'table'>;
  rowState: RowState;
  offline?: boolean;
  onSelect: (viewId: string) => void;
  /** The views of one group in their new order. */
  onReorder: (ids: string[]) => void;
  onNewView: () => void;
  onAddRow: () => void;
}

/** The views, and over them the round buttons that make a view or a row. */
export function DatasetSidebar(props: DatasetSidebarProps) {
  const { shown, rowState, offline = false, onNewView, onAddRow } = props;
  const { canAddRow, heldLine } = datasetNewRow(shown, rowState);
  const buttons = [
    <CreateRoundButton
      key="view"
      label={newViewLabel(VIEW_WORDS.dataset)}
      icon={<Icon name="table" />}
      data-test="new-view"
      onClick={onNewView}
    />,
    canAddRow && (
      <CreateRoundButton
        key="row"
        label="新增資料"
        heldLine={heldLine}
        data-test="add-row"
        onClick={onAddRow}
      />
    ),
  ].filter((button) => !offline && Boolean(button));

  return (
    <>
      <nav
        aria-label="資料集列表"
        className={`min-h-0 flex-1 overflow-y-auto px-2 pt-3 ${cornerRoomClass(buttons.length)}`}
      >
        <ListedViews {...props} />
      </nav>
      {buttons.length > 0 && (
        <div data-test="corner-buttons" className="absolute right-5 bottom-5 flex flex-col gap-3">
          {buttons}
        </div>
      )}
    </>
  );
}

function ListedViews(props: DatasetSidebarProps) {
  const { loading, failed, views, projects, shown, offline, onSelect, onReorder } = props;
  if (failed) return null;
  if (loading) return <SidebarSkeleton />;
  if (offline && views.length === 0) {
    return (
      <p data-test="kept-views-empty" className="px-2 py-1 text-muted">
        {OFFLINE_VIEW_WORDS.noneKept(VIEW_WORDS.dataset)}
      </p>
    );
  }
  return (
    <TablePlaceGroups
      tables={views}
      projects={projects}
      storagePrefix="dataset"
      activeIds={shown.view ? [shown.view.id] : []}
      onSelect={onSelect}
      onToggle={onSelect}
      onReorder={onReorder}
    />
  );
}
