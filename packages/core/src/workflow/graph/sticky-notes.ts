import { STICKY_NOTE, type GraphNode } from './workflow-graph';

export interface NoteSize {
  width: number;
  height: number;
}

const NOTE_DEFAULT: NoteSize = { width: 240, height: 160 };
export const NOTE_SMALLEST: NoteSize = { width: 120, height: 80 };

/** A locked note cannot be moved or resized with the pointer. */
export const noteLocked = ({ type, parameters }: Pick<GraphNode, 'type' | 'parameters'>) =>
  type === STICKY_NOTE && parameters?.locked === true;

export function noteSize(parameters: GraphNode['parameters']): NoteSize {
  const side = (key: keyof NoteSize) =>
    Math.max(lengthIn(parameters?.[key]) || NOTE_DEFAULT[key], NOTE_SMALLEST[key]);
  return { width: side('width'), height: side('height') };
}

/** The size after the bottom right corner was dragged by this distance. */
export function resizedNote(from: NoteSize, by: { x: number; y: number }): NoteSize {
  return {
    width: Math.max(Math.round(from.width + by.x), NOTE_SMALLEST.width),
    height: Math.max(Math.round(from.height + by.y), NOTE_SMALLEST.height),
  };
}

function lengthIn(value: unknown): number {
  const length = typeof value === 'number' || typeof value === 'string' ? Number(value) : 0;
  return Number.isFinite(length) ? length : 0;
}
