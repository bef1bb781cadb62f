import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { useLateDialog } from '@velmora/shell/frame/late-part/use-late-part';
import type { ComponentType } from 'react';
import type { NewView } from '../use-view-page';

interface ViewMakingHostProps<Kind extends TableViewKind> extends NewView<Kind> {
  /** Loads the kind's `ViewMaking`. It must be the same function at each render. */
  load: () => Promise<{ default: ComponentType<NewView<Kind>> }>;
}

/** The dialogs of 新增看板, 新增行事曆 or 新增資料集. Their code is loaded only when it is needed. */
export function ViewMakingHost<Kind extends TableViewKind>({
  making,
  flow,
  load,
}: ViewMakingHostProps<Kind>) {
  const late = useLateDialog(load, making.step.kind !== 'none', making.close);
  return late && <late.default making={making} flow={flow} />;
}
