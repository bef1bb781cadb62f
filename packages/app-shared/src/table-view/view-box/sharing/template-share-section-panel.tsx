/*
 * Shows the switch 作為範本分享 under the heading of the permission tab. The choice is held in the
 * part's store and not here: `part.turn` records a press, and `switchOf` combines the view with
 * that choice into what the switch shows.
 */
import type { TableView } from '@velmora/core/table-view/table-view';
import type { ViewTemplateSharePart } from '@velmora/hooks/table-view/settings-box/permission/view-template-share-part';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useStore } from 'zustand';
import { TemplateShareSwitch } from '../../../template/template-share-switch';

export interface TemplateShareSectionPanelProps {
  part: ViewTemplateSharePart;
  /** The view as it is in the page's list now. */
  view: TableView;
}

/** The setting 作為範本分享, above the view's Grant List. */
export function TemplateShareSectionPanel({ part, view }: TemplateShareSectionPanelProps) {
  // Subscribes to `on` alone, so other changes in the store do not draw the panel again.
  const turnedOn = useStore(part.turned, ({ on }) => on);
  return (
    <div className="flex flex-col gap-5">
      <FormPaneTitle>權限</FormPaneTitle>
      <div className="border-b border-line pb-6">
        <TemplateShareSwitch
          view={{
            ...part.switchOf(view, turnedOn),
            onChange: part.turn,
            testId: 'view-shared-as-template',
          }}
        />
      </div>
    </div>
  );
}
