import { MAIN } from './workflow-graph';

export type HandleMode = 'inputs' | 'outputs';

export interface Handle {
  mode: HandleMode;
  type: string;
  /** The number of the line, counted from 0. */
  index: number;
}

/** The name of a dot on a card, such as "outputs/main/0". */
export const handleId = (mode: HandleMode, index: number, type = MAIN) => `${mode}/${type}/${index}`;

/** Whatever cannot be read falls back to the first output, which is also what a card's only, unnamed dot means. */
export function readHandle(handle: string | null | undefined): Handle {
  const [mode, type, index] = (handle ?? '').split('/');
  return {
    mode: mode === 'inputs' ? 'inputs' : 'outputs',
    type: type || MAIN,
    index: Number.parseInt(index ?? '', 10) || 0,
  };
}

/** Names all four, since two wires may join the same two nodes. */
export const edgeIdOf = (sourceId: string, sourceHandle: string, targetId: string, targetHandle: string) =>
  `[${sourceId}/${sourceHandle}][${targetId}/${targetHandle}]`;
