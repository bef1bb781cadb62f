/*
 * Shows the scheduled work of the open conversation, where each row has a link to its workflow and
 * a switch to turn it on or off. The outer component follows the conversation, reads the store and
 * decides whether the section appears. The inner one only renders props and reports clicks. A
 * switch goes to `switchActive` in the store, and the rows and any failure come back from there.
 */
import { useLayoutEffect } from 'react';
import { useNavigate } from 'react-router';

import { showsScheduledWork } from '@velmora/core/ai-agent/scheduled-work/conversation-scheduled-work';
import type { ScheduledWorkRow } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import {
  OPEN_IN_WORKFLOW,
  SCHEDULED_WORK_TITLE,
  scheduledWorkNextLine,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { workflowAddress } from '@velmora/core/workflow/workflow-address';
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { followScheduledWork } from '@velmora/hooks/ai-agent/chat/side-panel/follow-scheduled-work';
import { useScheduledWork } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { useIsMounted } from '@velmora/hooks/shared/use-is-mounted';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';

import { SidePanelSection } from './side-panel-section';

/**
 * Reads the scheduled work of the conversation even while there is none, so that the section appears once some is set
 * up.
 */
export function AiScheduledWork() {
  const stores = useAiChatStores();
  const navigate = useNavigate();
  const isShown = useIsMounted();
  const online = useAiChat((state) => state.online);
  const rows = useScheduledWork((state) => state.rows);
  const switchFailure = useScheduledWork((state) => state.switchFailure);
  const needsConnection = useScheduledWork((state) => state.needsConnection);

  // This must stay above the early return, both because hooks have to run in the same order at
  // each render and because the rows that end the return come from here. What
  // `followScheduledWork` returns is the cleanup, which runs on unmount or when the stores change.
  useLayoutEffect(() => followScheduledWork(stores), [stores]);
  // `needsConnection` counts here too, so the decision does not rest on the rows alone.
  if (!showsScheduledWork(rows, needsConnection)) return null;

  return (
    <ScheduledWorkSection
      rows={rows}
      switchFailure={switchFailure}
      needsConnection={needsConnection}
      switchBlockedBy={readOnlyReasonOf(online)}
      onSwitch={(workflowId, on) =>
        void stores.scheduledWork.getState().switchActive(workflowId, on, isShown)
      }
      onOpen={(workflowId) => void navigate(workflowAddress(workflowId))}
    />
  );
}

interface ScheduledWorkSectionProps {
  rows: readonly ScheduledWorkRow[];
  /**
   * One text for the whole list and not for a row. It appears below the rows as an alert, and null
   * shows nothing.
   */
  switchFailure: string | null;
  needsConnection: boolean;
  /**
   * Null while the switches can be used. Otherwise the reason disables all of them and is the
   * tooltip of each. The links to the workflows stay usable.
   */
  switchBlockedBy: string | null;
  /**
   * `on` is the state that the person wants, not the present one. For a row with `is_active`
   * false, a press gives true.
   */
  onSwitch(workflowId: string, on: boolean): void;
  onOpen(workflowId: string): void;
}

/**
 * Holds no state of its own. A switch shows `is_active` of its row, so it changes only once new
 * rows arrive, and the workflow id ties each switch and link to its row.
 */
function ScheduledWorkSection({
  rows,
  switchFailure,
  needsConnection,
  switchBlockedBy,
  onSwitch,
  onOpen,
}: ScheduledWorkSectionProps) {
  return (
    <SidePanelSection
      title={SCHEDULED_WORK_TITLE}
      testId="scheduled-work-section"
      needsConnection={needsConnection}
    >
      <ul className="flex flex-col gap-2">
        {rows.map((row) => (
          <li key={row.workflow_id} data-test="scheduled-work-row" className="flex items-start gap-2">
            <div className="min-w-0 grow">
              <p className="truncate">{row.name}</p>
              <p className="text-xs/5 text-muted">{row.schedule}</p>
              <p data-test="scheduled-work-next" className="text-xs/5 text-muted">
                {scheduledWorkNextLine(row)}
              </p>
              <Button variant="link" className="text-xs" onClick={() => onOpen(row.workflow_id)}>
                {OPEN_IN_WORKFLOW}
              </Button>
            </div>
            <DisabledTooltip content={switchBlockedBy}>
              <Toggle
                aria-label={row.name}
                data-test="scheduled-work-switch"
                pressed={row.is_active}
                disabled={switchBlockedBy !== null}
                onPressedChange={(on) => onSwitch(row.workflow_id, on)}
              />
            </DisabledTooltip>
          </li>
        ))}
      </ul>
      {switchFailure && (
        <StatusText tone="error" size="xs" role="alert">
          {switchFailure}
        </StatusText>
      )}
    </SidePanelSection>
  );
}
