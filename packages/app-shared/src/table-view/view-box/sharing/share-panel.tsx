import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { ViewPublicSection } from './view-public-section';

export interface SharePanelProps {
  kind: TableViewKind;
  /** The name of the kind of view. */
  word: string;
  /** Null for a view that is not saved yet. */
  view: TableView | null;
  /** Called after the site has saved the change. */
  onPublished: (isPublic: boolean) => void;
}

/** The 分享 tab in the settings of a view. Its changes are saved at once. */
export const SharePanel = ({ view, ...rest }: SharePanelProps) => (
  <div className="flex flex-col gap-5">
    <FormPaneTitle>分享</FormPaneTitle>
    {view && <ViewPublicSection {...rest} view={view} />}
  </div>
);
