/*
 * Lists the Environments and opens one dialog for creating and another for editing. The table
 * reports what was pressed in a row as a call, and an edit call is kept as state. The edit form
 * takes everything it needs from that call: the address to save to, the initial values and the
 * address of the setup texts. Closing a dialog clears its state, which unmounts it and drops its
 * drafts.
 */
import { EnvironmentCreateDialog } from '@velmora/app-shared/environments/environment-create-dialog';
import { useEnvironmentPlaces } from '@velmora/app-shared/environments/use-environment-places';
import { useWorkspaceConnectivity } from '@velmora/app-shared/layout/use-workspace-connectivity';
import { ListTable } from '@velmora/app-shared/list-table/list-table';
import { ENVIRONMENT_CREATE_WORDS } from '@velmora/core/ai-agent/environments/create/environment-create-words';
import {
  ENVIRONMENT_EDIT_ACT,
  ENVIRONMENT_LIST_ADDRESS,
  environmentEditOf,
  environmentSetupAddressOf,
} from '@velmora/core/ai-agent/environments/environment-edit';
import type { RowCall } from '@velmora/core/list-table/list-answer';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { Button } from '@velmora/ui/button/button';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { useState } from 'react';
import { EnvironmentFormModal } from './environment-form-modal';

/** The 任務環境 tab: the Environments in which the person's agents work. */
export function EnvironmentsTab() {
  const { online } = useWorkspaceConnectivity();
  // With no place to create an Environment in, the button is left out. Being offline merely
  // disables it and gives the reason in a tooltip.
  const mayCreate = useEnvironmentPlaces().length > 0;
  const [isCreating, setCreating] = useState(false);
  // Null means that no edit form is open. There is a single slot, so a late `onClose` from an
  // earlier form would close whichever form is open now.
  const [edited, setEdited] = useState<RowCall | null>(null);

  return (
    <div className="space-y-4">
      {mayCreate && (
        <div className="flex justify-end">
          <DisabledTooltip content={readOnlyReasonOf(online)}>
            <Button
              data-test="coding-environment-create"
              disabled={!online}
              onClick={() => setCreating(true)}
            >
              {ENVIRONMENT_CREATE_WORDS.open}
            </Button>
          </DisabledTooltip>
        </div>
      )}
      <ListTable
        address={ENVIRONMENT_LIST_ADDRESS}
        onAct={(call) => {
          // Calls with any other key are ignored here.
          if (call.key === ENVIRONMENT_EDIT_ACT) setEdited(call);
        }}
      />
      {isCreating && (
        <EnvironmentCreateDialog
          online={online}
          onClose={() => setCreating(false)}
          onCreated={() => setCreating(false)}
        />
      )}
      {edited && (
        <EnvironmentFormModal
          address={edited.url}
          values={environmentEditOf(edited.values)}
          setupAddress={environmentSetupAddressOf(edited.values)}
          onClose={() => setEdited(null)}
        />
      )}
    </div>
  );
}
