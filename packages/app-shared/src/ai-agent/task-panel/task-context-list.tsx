/*
 * Lists the context items of a task in the order given. An item without a kind shows its content
 * alone, and all kinds share one tone, so only the label tells them apart. Line breaks in the
 * content are kept, and long words wrap.
 */
import {
  TASK_CONTEXT_KIND_LABELS,
  TASK_CONTEXT_KIND_TONE,
} from '@velmora/core/ai-agent/task/task-panel-words';
import type { TaskContextItem } from '@velmora/core/ai-agent/task/task-rows';

import { TaskPill } from './task-pill';

export function TaskContextList({ items }: { items: readonly TaskContextItem[] }) {
  return (
    <ul className="flex flex-col gap-2">
      {items.map(({ id, kind, content }) => (
        <li key={id} data-test="task-context-item" className="flex items-start gap-2">
          {kind && (
            <TaskPill tone={TASK_CONTEXT_KIND_TONE} data-test="task-context-kind">
              {TASK_CONTEXT_KIND_LABELS[kind]}
            </TaskPill>
          )}
          <p data-test="task-context-content" className="min-w-0 wrap-anywhere whitespace-pre-wrap">
            {content}
          </p>
        </li>
      ))}
    </ul>
  );
}
