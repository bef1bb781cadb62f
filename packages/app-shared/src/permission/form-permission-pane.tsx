import { EXECUTOR_PLACE_NOTE } from '@velmora/core/permission/move-words';
import { PERMISSION_TITLE } from '@velmora/core/permission/permission-words';
import type { PermissionDraftStore } from '@velmora/hooks/permission/permission-draft-store';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useStore } from 'zustand';
import { PermissionPanel, type PermissionPanelProps } from './permission-panel';

export interface FormPermissionPaneProps extends Pick<
  PermissionPanelProps,
  'emptyNote' | 'placeNote' | 'rowNote'
> {
  draft: PermissionDraftStore;
  testId?: string;
  titled?: boolean;
}

/**
 * The 權限 tab of a settings form. It reads the draft itself, so that a change of the list does not render the whole form
 * again.
 */
export function FormPermissionPane({
  draft,
  placeNote = EXECUTOR_PLACE_NOTE,
  testId,
  titled = true,
  ...notes
}: FormPermissionPaneProps) {
  const state = useStore(draft);
  return (
    <div data-test={testId} className="@container/rights flex flex-col gap-4">
      {titled && <FormPaneTitle>{PERMISSION_TITLE}</FormPaneTitle>}
      <PermissionPanel {...notes} draft={state} placeNote={placeNote} />
    </div>
  );
}
