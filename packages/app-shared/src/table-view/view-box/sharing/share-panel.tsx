import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { ViewPublicSection } from './view-public-section';

export interface SharePanelProps {
  kind: TableViewKind;
  /** What the kind is called. */
  word: string;
  /** Null for a view that is not saved yet. */
  view: TableView | null;
  /** Hears what the site wrote. */
  onPublished: (isPublic: boolean) => void;
}

/** 分享 in the settings of a view. What is turned here is saved at once. */
export const SharePanel = ({ view, ...rest }: SharePanelProps) => (
  <div className="flex flex-col gap-5">
    <FormPaneTitle>分享</FormPaneTitle>
    {view && <ViewPublicSection {...rest} view={view} />}
  </div>
);
