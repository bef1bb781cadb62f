/*
 * Turns the data of a task into the parts of the side panel. `taskPanelParts` first settles
 * whether the rows can be shown at all: another person's task gives one card with a link, and a
 * loading task gives one spinner. Otherwise it returns goals, progress, outputs and context in
 * that order, each wrapped by `sectionOf` in the same kind of section.
 */
import { loadedRead } from '@velmora/core/async/read';
import type { ReactNode } from 'react';

import type { ModelWords } from '@velmora/core/ai-agent/model-words';
import { SIDE_PANEL_PART } from '@velmora/core/ai-agent/side-panel/side-panel-parts';
import { subtaskCountOf, type SubtaskGroup } from '@velmora/core/ai-agent/task/subtask-groups';
import {
  TASK_PANEL_EMPTY_SENTENCES,
  TASK_PANEL_OTHERS_SENTENCE,
  TASK_PANEL_SECTION_TITLES,
  TASK_PANEL_SHARE_PAGE_LABEL,
} from '@velmora/core/ai-agent/task/task-panel-words';
import type { TaskContextItem, TaskGoal, TaskOutput } from '@velmora/core/ai-agent/task/task-rows';
import { Card } from '@velmora/ui/card/card';
import { Spinner } from '@velmora/ui/status/spinner';

import type { SidePanelPart } from '../side-panel/side-panel-parts';
import { SidePanelSection } from '../side-panel/side-panel-section';
import { TaskContextList } from './task-context-list';
import { TaskGoalList } from './task-goal-list';
import { TaskOutputList } from './task-output-list';
import { TaskProgressList } from './task-progress-list';

export interface TaskPanel {
  conversationId: string;
  goals: readonly TaskGoal[];
  groups: readonly SubtaskGroup[];
  outputs: readonly TaskOutput[];
  contextItems: readonly TaskContextItem[];
  loading: boolean;
  modelWords: ModelWords;
  /** Only set for another person's task, whose rows never sync to this device. */
  sharePageAddress?: string | null;
}

/** While the rows are not on the device, one part replaces the four, so that none of them claims to be empty. */
export function taskPanelParts(panel: TaskPanel): SidePanelPart[] {
  const { conversationId, goals, groups, outputs, contextItems, modelWords } = panel;

  // This comes before the `loading` check, because the rows of another person's task never arrive
  // here. If `loading` were tested first and stayed true, the spinner would hide the link.
  if (panel.sharePageAddress)
    return [{ key: SIDE_PANEL_PART.taskPanel, content: <OthersTask address={panel.sharePageAddress} /> }];
  if (panel.loading) return [{ key: SIDE_PANEL_PART.taskPanel, content: <LoadingTask /> }];

  // With the conversation as their key, the lists fold their finished goals and Subtasks again when another
  // conversation opens.
  return [
    sectionOf('goals', goals.length, <TaskGoalList key={conversationId} goals={goals} />),
    sectionOf(
      'progress',
      subtaskCountOf(groups),
      <TaskProgressList key={conversationId} groups={groups} modelWords={modelWords} />,
    ),
    sectionOf('outputs', outputs.length, <TaskOutputList outputs={outputs} />),
    sectionOf('context', contextItems.length, <TaskContextList items={contextItems} />),
  ];
}

/**
 * Takes the key, title, empty sentence and test id of a section from one name, so 'goals' gives
 * the test id `task-panel-goals`. A new section needs an entry under the same name in each of
 * those tables. The count is passed as a finished read, which holds only because `taskPanelParts`
 * has already returned while the rows are loading.
 */
function sectionOf(
  name: keyof typeof TASK_PANEL_SECTION_TITLES,
  count: number,
  list: ReactNode,
): SidePanelPart {
  return {
    key: SIDE_PANEL_PART[name],
    content: (
      <SidePanelSection
        title={TASK_PANEL_SECTION_TITLES[name]}
        count={loadedRead(count)}
        none={TASK_PANEL_EMPTY_SENTENCES[name]}
        testId={`task-panel-${name}`}
      >
        {list}
      </SidePanelSection>
    ),
  };
}

/**
 * The link opens a new tab. `noopener` keeps that page from getting a handle on this window, and
 * `noreferrer` leaves out the address it was opened from.
 */
function OthersTask({ address }: { address: string }) {
  return (
    <Card data-test="task-panel-others" className="flex flex-col items-start gap-1 p-3">
      <p className="text-muted">{TASK_PANEL_OTHERS_SENTENCE}</p>
      <a
        href={address}
        target="_blank"
        rel="noopener noreferrer"
        className="text-primary-ink underline-offset-4 hover:underline"
      >
        {TASK_PANEL_SHARE_PAGE_LABEL}
      </a>
    </Card>
  );
}

/**
 * The spinner has no text beside it, so the label on the status element is what a screen reader
 * can announce.
 */
function LoadingTask() {
  return (
    <div
      role="status"
      aria-label="載入中"
      data-test="task-panel-loading"
      className="flex justify-center py-6"
    >
      <Spinner size="5" tone="quiet" />
    </div>
  );
}
