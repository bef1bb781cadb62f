import { TASK_OUTPUT_KIND_LABELS, TASK_OUTPUT_THING_LABELS } from './task-panel-words';
import type { TaskOutput } from './task-rows';

/** What happens at a click: show the text, show the asset, follow the link, or nothing. */
export type TaskOutputOpening = 'read' | 'asset' | 'open' | 'none';

export function taskOutputKindWord({ kind, thing_type }: TaskOutput): string | null {
  if (kind === 'app_thing' && thing_type) return TASK_OUTPUT_THING_LABELS[thing_type];
  return kind && TASK_OUTPUT_KIND_LABELS[kind];
}

export function taskOutputOpening(output: TaskOutput): TaskOutputOpening {
  if (output.kind === 'writing') return 'read';
  if (output.kind !== 'app_thing') return 'none';
  if (output.thing_type === 'asset' && output.thing_id) return 'asset';
  return output.link ? 'open' : 'none';
}

/** A dialog stores only the id of its row and looks the row up at each render, so it is always up to date. */
export function readingOutputOf(outputs: readonly TaskOutput[], id: string | null): TaskOutput | null {
  return outputOpening('read', outputs, id);
}

export function assetOutputOf(outputs: readonly TaskOutput[], id: string | null): TaskOutput | null {
  return outputOpening('asset', outputs, id);
}

function outputOpening(opening: TaskOutputOpening, outputs: readonly TaskOutput[], id: string | null) {
  return outputs.find((output) => output.id === id && taskOutputOpening(output) === opening) ?? null;
}
