/*
 * Shows charged points as a side panel section: a total, a note while rounds are open, then groups
 * that list their rounds. `usage` and `failed` are turned into the section's `count`, and
 * `SidePanelSection` decides from it whether the content, the empty sentence, the failure or a
 * spinner appears. Points, titles and groups come from the core helpers, so the components only
 * lay them out.
 */
import { modelLevelText, type ModelWords } from '@velmora/core/ai-agent/model-words';
import type { PointUsage, PointUsageLine } from '@velmora/core/ai-agent/requests/point-usage-shape';
import {
  POINT_USAGE_EMPTY_SENTENCE,
  POINT_USAGE_FAILED_SENTENCE,
  POINT_USAGE_STALE_SENTENCE,
  POINT_USAGE_STATUS_TONES,
  POINT_USAGE_TITLE,
  pointsWords,
  type PointUsageGroup,
  pointUsageGroups,
  pointUsageLinePoints,
  pointUsageListedSentence,
  pointUsageOpenSentence,
} from '@velmora/core/ai-agent/side-panel/point-usage';
import { cellText } from '@velmora/core/list-table/cell-text';
import { failedRead, READING, loadedRead } from '@velmora/core/async/read';
import { StatusText } from '@velmora/ui/form/status-text';
import { TooltipBox } from '@velmora/ui/tooltip/tooltip-box';

import { TaskPill } from '../task-panel/task-pill';
import { SidePanelSection } from './side-panel-section';

export interface PointUsageSectionProps {
  /**
   * Null while nothing has been read. A value kept from an earlier read stays on show when a later
   * read fails.
   */
  usage: PointUsage | null;
  /**
   * With `usage` null this gives the failure line; with `usage` present it only adds the stale
   * warning above the total.
   */
  failed: boolean;
  /**
   * Handed to the failed read, so it is offered only when there is no `usage` to show.
   */
  readAgain(): void;
  needsConnection: boolean;
  modelWords: ModelWords;
}

export function PointUsageSection({
  usage,
  failed,
  readAgain,
  needsConnection,
  modelWords,
}: PointUsageSectionProps) {
  // The order of the `count` cases matters: `usage` is tested before `failed`, so a failed refresh
  // doesn't replace figures that are already there. For example, 4 rounds and `failed` give a
  // loaded count of 4 plus the stale warning. With 0 rounds the section shows its empty sentence
  // instead of these children, total included.
  return (
    <SidePanelSection
      title={POINT_USAGE_TITLE}
      testId="point-usage"
      count={
        usage
          ? loadedRead(usage.rounds)
          : failed
            ? failedRead(POINT_USAGE_FAILED_SENTENCE, readAgain)
            : READING
      }
      none={POINT_USAGE_EMPTY_SENTENCE}
      needsConnection={needsConnection}
    >
      {usage && (
        <>
          {failed && (
            <StatusText tone="warning" size="xs" data-test="point-usage-stale">
              {POINT_USAGE_STALE_SENTENCE}
            </StatusText>
          )}
          <p
            data-test="point-usage-total"
            className="flex justify-between gap-2 rounded-md bg-surface-hover px-2.5 py-1.5"
          >
            <span>合計</span>
            <span className="font-semibold">{pointsWords(usage.point_charge)}</span>
          </p>
          {usage.open_rounds > 0 && (
            <StatusText size="xs" data-test="point-usage-open">
              {pointUsageOpenSentence(usage.open_rounds)}
            </StatusText>
          )}
          <TooltipBox>
            <div className="mt-1 flex flex-col gap-3">
              {pointUsageGroups(usage).map((group) => (
                <PointUsageGroupList key={group.usage} group={group} modelWords={modelWords} />
              ))}
            </div>
          </TooltipBox>
        </>
      )}
    </SidePanelSection>
  );
}

/**
 * Lists one group under its own total. `rounds` counts the whole group while `lines` may hold
 * fewer: with 12 rounds and 5 lines, the closing sentence is built from 5 and 12. With no lines
 * the list is left out, so that its top border doesn't stand alone.
 */
function PointUsageGroupList({ group, modelWords }: { group: PointUsageGroup; modelWords: ModelWords }) {
  return (
    <div data-test="point-usage-group" data-usage={group.usage} className="flex flex-col gap-1.5">
      <div className="flex justify-between gap-2 text-xs text-muted">
        <h5 data-test="point-usage-group-title">{group.title}</h5>
        <span data-test="point-usage-group-total">{pointsWords(group.point_charge)}</span>
      </div>
      {group.lines.length > 0 && (
        <ul className="flex flex-col gap-1.5 border-t border-line pt-1.5">
          {group.lines.map((line) => (
            <PointUsageRound key={line.id} line={line} modelWords={modelWords} />
          ))}
        </ul>
      )}
      {group.rounds > group.lines.length && (
        <StatusText size="xs" data-test="point-usage-listed">
          {pointUsageListedSentence(group.lines.length, group.rounds)}
        </StatusText>
      )}
    </div>
  );
}

/**
 * A settled round is the normal case and gets no pill. A round without a status still gets one,
 * with its label but no tone, because the tone table can only be read with a status. A null model
 * text becomes undefined, which makes React leave out `data-tip`.
 */
function PointUsageRound({ line, modelWords }: { line: PointUsageLine; modelWords: ModelWords }) {
  return (
    <li
      data-test="point-usage-line"
      data-tip={modelLevelText(line, modelWords) ?? undefined}
      className="flex items-start gap-2"
    >
      <div className="min-w-0 grow">
        <p className="flex flex-wrap items-center gap-x-1.5">
          <span data-test="point-usage-kind" className="wrap-anywhere">
            {line.kind_label}
          </span>
          {line.status !== 'settled' && (
            <TaskPill
              tone={line.status ? POINT_USAGE_STATUS_TONES[line.status] : undefined}
              data-test="point-usage-status"
            >
              {line.status_label}
            </TaskPill>
          )}
        </p>
        <p data-test="point-usage-meta" className="text-xs text-muted">
          {cellText('datetime', line.opened_at)}
        </p>
      </div>
      <span data-test="point-usage-points" className="shrink-0">
        {pointUsageLinePoints(line)}
      </span>
    </li>
  );
}
