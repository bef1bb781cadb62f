import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { useLatePart } from '@velmora/shell/frame/late-part/use-late-part';
import type { ComponentType } from 'react';
import type { NewView } from '../use-view-page';

interface ViewMakingHostProps<Kind extends TableViewKind> extends NewView<Kind> {
  /** Loads the kind's `ViewMaking`. It must not change between draws. */
  load: () => Promise<{ default: ComponentType<NewView<Kind>> }>;
}

/** The boxes of 新增看板, 新增行事曆 or 新增資料集, whose code stays out of the page's first load. */
export function ViewMakingHost<Kind extends TableViewKind>({
  making,
  flow,
  load,
}: ViewMakingHostProps<Kind>) {
  const late = useLatePart(load, making.step.kind !== 'none', making.close);
  return late && <late.default making={making} flow={flow} />;
}
