/*
 * Shows one read of an assignment as a section with its state and a refresh button at the top.
 * `AssignmentProgress` does the reading and picks what to show: an error, a loading line or the
 * result. `ProgressBody` splits the result into four lists, and `Part` gives each of them a
 * heading and a sentence for when it is empty. Nothing here writes back; the one action besides
 * following a link is to read again.
 */
import { drawnStart } from '@velmora/core/text/cut-text';
import { TaskPill } from '@velmora/app-shared/ai-agent/task-panel/task-pill';
import { modelWithLevel } from '@velmora/core/ai-agent/model-words';
import { formatSubtaskTime } from '@velmora/core/ai-agent/task/subtask-time';
import {
  NO_GOAL_TITLE,
  SUBTASK_STATE_LABELS,
  SUBTASK_STATE_TONES,
  TASK_CONTEXT_KIND_LABELS,
  TASK_CONTEXT_KIND_TONE,
  TASK_GOAL_STATE_LABELS,
  TASK_GOAL_STATE_TONES,
  TASK_OUTPUT_KIND_LABELS,
  TASK_PANEL_EMPTY_SENTENCES,
  TASK_PANEL_SECTION_TITLES,
} from '@velmora/core/ai-agent/task/task-panel-words';
import { loadedRead } from '@velmora/core/async/read';
import {
  ASSIGNMENT_STATE_LABELS,
  ASSIGNMENT_STATE_TONES,
  type RunAssignment,
} from '@velmora/core/workflow/run/run-assignment';
import type { RunNodeRow } from '@velmora/core/workflow/run/run-record';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { useRunNodeAssignment } from '@velmora/hooks/workflow/run/use-run-node-assignment';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadLine } from '@velmora/ui/status/read-line';
import { Fragment, type ReactNode } from 'react';
import { LongText } from './long-text';

export interface AssignmentProgressProps {
  runId: string;
  /** The pass of a node that gives work to an AI agent. */
  row: RunNodeRow;
}

/**
 * The progress of an AI agent with the work from a node. It is read when it is shown, when the status of the pass
 * changes, and when the person presses 「重新整理」.
 */
export function AssignmentProgress({ runId, row }: AssignmentProgressProps) {
  // An empty `error` means that the read did not fail. The error line does not replace the body,
  // so a failed refresh can stand above an earlier result if the hook still returns one. The same
  // goes for `loading`: its line is drawn only while there is no `progress`. The sentence about a
  // carried-over pass promises progress below it, so it is held back when there is an error.
  const { progress, loading, error, refresh } = useRunNodeAssignment(runId, row);
  return (
    <section
      aria-label="委託進度"
      className="flex flex-col border-line max-md:border-t md:w-80 md:shrink-0 md:border-l"
    >
      <div className="flex h-10 shrink-0 items-center gap-2 border-b border-line px-3">
        <h3 className="text-xs text-muted">委託進度</h3>
        {progress?.state && (
          <TaskPill tone={ASSIGNMENT_STATE_TONES[progress.state]}>
            {ASSIGNMENT_STATE_LABELS[progress.state]}
          </TaskPill>
        )}
        <Button variant="link" disabled={loading} className="ml-auto text-xs" onClick={refresh}>
          重新整理
        </Button>
      </div>
      <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto p-3 text-sm">
        {row.is_carried_over && error === '' && (
          <StatusText size="xs">這個節點沿用上一次執行的結果，下面是那一次執行的委託進度。</StatusText>
        )}
        {error !== '' && (
          <StatusText size="xs" role="status">
            {error}
          </StatusText>
        )}
        {progress ? (
          <ProgressBody progress={progress} />
        ) : (
          loading && (
            <StatusText size="xs" role="status">
              載入中…
            </StatusText>
          )
        )}
      </div>
    </section>
  );
}

/**
 * Draws goals, subtasks, outputs and context in this fixed order. A missing state or kind leaves
 * out its pill or label instead of drawing an empty one. A group without a goal gets
 * `NO_GOAL_TITLE` and a fixed key, so the keys stay unique only with at most one such group.
 */
function ProgressBody({ progress }: { progress: RunAssignment }) {
  // The list of groups is renamed because the parameter already has the name `progress`.
  const { reason, is_going: isGoing, goals, progress: groups, outputs, context } = progress;
  return (
    <>
      {reason && <LongText tone="error">{reason}</LongText>}
      {isGoing && <StatusText size="xs">委託進度不會自動更新，按「重新整理」讀取最新的進度。</StatusText>}
      <Part name="goals">
        {goals.map(({ id, title, state }) => (
          <Line key={id} title={title}>
            {state && (
              <TaskPill tone={TASK_GOAL_STATE_TONES[state]}>{TASK_GOAL_STATE_LABELS[state]}</TaskPill>
            )}
          </Line>
        ))}
      </Part>
      <Part name="progress">
        {groups.map(({ goal, subtasks }) => (
          <Fragment key={goal?.id ?? ''}>
            <li className="pt-1 text-xs font-semibold wrap-anywhere text-muted">
              {goal?.title ?? NO_GOAL_TITLE}
            </li>
            {subtasks.map((subtask, at) => (
              // oxlint-disable-next-line react/no-array-index-key -- the site sends no ids, and always all of them
              <SubtaskLine key={at} subtask={subtask} />
            ))}
          </Fragment>
        ))}
      </Part>
      <Part name="outputs">
        {outputs.map(({ id, title, link, kind }) => (
          <Line key={id} title={<OutputTitle title={title} link={link} />}>
            {kind && <span className="text-xs/5 text-muted">{TASK_OUTPUT_KIND_LABELS[kind]}</span>}
          </Line>
        ))}
      </Part>
      <Part name="context">
        {context.map(({ id, kind, content }) => (
          <li key={id} className="flex items-start gap-2">
            {kind && <TaskPill tone={TASK_CONTEXT_KIND_TONE}>{TASK_CONTEXT_KIND_LABELS[kind]}</TaskPill>}
            <span className="min-w-0 wrap-anywhere whitespace-pre-wrap">{drawnStart(content)}</span>
          </li>
        ))}
      </Part>
    </>
  );
}

/**
 * `children` must be the array itself, because its length decides whether the list is drawn. A
 * single `map` expression between the tags gives just that. With a second child beside it,
 * `children` would be an array of two, and the list would be drawn even if the `map` gave nothing.
 */
function Part({
  name,
  children,
}: {
  name: keyof typeof TASK_PANEL_SECTION_TITLES;
  children: readonly ReactNode[];
}) {
  return (
    <section className="flex flex-col gap-1.5">
      <h4 className="font-semibold">{TASK_PANEL_SECTION_TITLES[name]}</h4>
      <ReadLine read={loadedRead(children)} none={TASK_PANEL_EMPTY_SENTENCES[name]} size="xs" />
      {children.length > 0 && <ul className="flex flex-col gap-2">{children}</ul>}
    </section>
  );
}

/** A title, and the content at the right end of its line. */
const Line = ({ title, children }: { title: ReactNode; children: ReactNode }) => (
  <li className="flex items-start gap-2">
    <span className="min-w-0 flex-1 wrap-anywhere">{title}</span>
    {children}
  </li>
);

/**
 * Taken from the record by index, so it follows a change of `RunAssignment`.
 */
type Subtask = RunAssignment['progress'][number]['subtasks'][number];

/**
 * `seconds` is compared with null because 0 is a time to show; a plain truth check would put a
 * bare 0 on the page. Fractions are dropped before the time is put into words, so 59.9 counts as
 * 59. The thinking level appears only together with a model.
 */
function SubtaskLine({ subtask }: { subtask: Subtask }) {
  const {
    title,
    carrier,
    is_specialist: isSpecialist,
    model,
    thinking_level: level,
    seconds,
    state,
  } = subtask;
  return (
    <li className="flex items-start gap-2">
      <div className="min-w-0 flex-1">
        <p className="wrap-anywhere">{title}</p>
        <p className="flex flex-wrap items-center gap-x-1.5 text-xs/5 text-muted">
          {carrier}
          {isSpecialist && <TaskPill className="bg-petal-purple-wash text-ink">專家</TaskPill>}
          {model && <span>· {modelWithLevel(model, level)}</span>}
        </p>
      </div>
      {seconds !== null && (
        <span className="text-xs/5 whitespace-nowrap text-muted">
          {formatSubtaskTime(Math.floor(seconds))}
        </span>
      )}
      {state && <TaskPill tone={SUBTASK_STATE_TONES[state]}>{SUBTASK_STATE_LABELS[state]}</TaskPill>}
    </li>
  );
}

/**
 * This opens in another window. In this one it would replace the page, and unsaved changes on the canvas would be lost.
 */
function OutputTitle({ title, link }: Pick<RunAssignment['outputs'][number], 'title' | 'link'>) {
  // This hook has to stay above the early return, as React needs the same hooks in each render.
  const sitePages = useSitePages();
  // Only a link that begins with a slash becomes an anchor, with `address` making its `href`. For
  // a missing link, or one that begins with anything else, the bare title is drawn.
  if (!link?.startsWith('/')) return title;
  return (
    <a
      href={sitePages.address(link)}
      target="_blank"
      rel="noopener noreferrer"
      className="text-primary-ink underline-offset-4 hover:underline"
    >
      {title}
    </a>
  );
}
