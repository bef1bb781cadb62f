/*
 * Shows one existing piece of scheduled work, with its switch, its conversation, its schedule and
 * its next run, and the buttons that act on it. It keeps no state: the switch takes its position
 * from the row, and a press is passed on to the caller, who has to supply a changed row. A failed
 * switch or deletion comes back as `failure` and is announced below the buttons.
 */
import type { ReactNode } from 'react';

import type { OwnedScheduledWorkRow } from '@velmora/core/ai-agent/scheduled-work/scheduled-work-endpoints';
import {
  CONVERSATION_DELETED,
  DELETE_SCHEDULED_WORK,
  OPEN_IN_WORKFLOW,
  scheduledWorkNextLine,
} from '@velmora/core/ai-agent/scheduled-work/scheduled-work-words';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';

export interface ScheduledWorkDetailProps {
  row: OwnedScheduledWorkRow;
  /** The reason why this work could not be switched or deleted. */
  failure: string | null;
  /**
   * Null if the work can be changed. Any string, even an empty one, disables the switch and the
   * delete button, and is given to their tooltips as the reason. The two buttons that open
   * something stay usable.
   */
  blockedBy: string | null;
  /**
   * Gets the wanted state, not the present one.
   */
  onSwitch(on: boolean): void;
  onOpenConversation(): void;
  onOpenWorkflow(): void;
  /**
   * Called by the press itself; no question is asked here first.
   */
  onDelete(): void;
}

export function ScheduledWorkDetail({
  row,
  failure,
  blockedBy,
  onSwitch,
  onOpenConversation,
  onOpenWorkflow,
  onDelete,
}: ScheduledWorkDetailProps) {
  // `conversation_deleted` decides two things that must agree: the fixed words shown in place of
  // the title, and the absence of the button that would open the conversation.
  return (
    <div className="flex flex-col gap-4">
      <div className="flex items-center justify-between gap-4">
        <h3 className="truncate text-xl font-semibold">{row.name}</h3>
        <DisabledTooltip content={blockedBy}>
          <Toggle
            aria-label={row.name}
            data-test="scheduled-work-detail-switch"
            pressed={row.is_active}
            disabled={blockedBy !== null}
            onPressedChange={onSwitch}
          />
        </DisabledTooltip>
      </div>
      <dl className="flex flex-wrap gap-x-8 gap-y-3">
        <DetailLine term="寫進的對話">
          {row.conversation_deleted ? CONVERSATION_DELETED : row.conversation_title}
        </DetailLine>
        <DetailLine term="排程">{row.schedule}</DetailLine>
        <DetailLine term="下一次">{scheduledWorkNextLine(row)}</DetailLine>
      </dl>
      <div className="flex flex-wrap gap-2">
        {!row.conversation_deleted && (
          <Button variant="outline" onClick={() => onOpenConversation()}>
            開啟對話
          </Button>
        )}
        <Button variant="outline" onClick={() => onOpenWorkflow()}>
          {OPEN_IN_WORKFLOW}
        </Button>
        <DisabledTooltip content={blockedBy}>
          <Button
            variant="danger-outline"
            data-test="scheduled-work-delete"
            disabled={blockedBy !== null}
            onClick={() => onDelete()}
          >
            {DELETE_SCHEDULED_WORK}
          </Button>
        </DisabledTooltip>
      </div>
      {failure && (
        <StatusText tone="error" role="alert">
          {failure}
        </StatusText>
      )}
    </div>
  );
}

/**
 * The wrapper keeps a term and its value together when the list wraps. Line breaks in the value
 * are kept, and `min-w-0` with `wrap-anywhere` lets a long unbroken value wrap instead of widening
 * the row.
 */
function DetailLine({ term, children }: { term: string; children: ReactNode }) {
  return (
    <div className="min-w-0">
      <dt className="text-xs/5 text-muted">{term}</dt>
      <dd className="wrap-anywhere whitespace-pre-wrap">{children}</dd>
    </div>
  );
}
