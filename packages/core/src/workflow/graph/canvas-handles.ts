import { MAIN } from './workflow-graph';

export type HandleMode = 'inputs' | 'outputs';

export interface Handle {
  mode: HandleMode;
  type: string;
  /** The index of the input or output. */
  index: number;
}

/** The id of a handle on a card, such as "outputs/main/0". */
export const handleId = (mode: HandleMode, index: number, type = MAIN) => `${mode}/${type}/${index}`;

/** An invalid or missing id means the first output. */
export function readHandle(handle: string | null | undefined): Handle {
  const [mode, type, index] = (handle ?? '').split('/');
  return {
    mode: mode === 'inputs' ? 'inputs' : 'outputs',
    type: type || MAIN,
    index: Number.parseInt(index ?? '', 10) || 0,
  };
}

/** Contains all four values, because there may be two connections between the same nodes. */
export const connectionIdOf = (
  sourceId: string,
  sourceHandle: string,
  targetId: string,
  targetHandle: string,
) => `[${sourceId}/${sourceHandle}][${targetId}/${targetHandle}]`;
