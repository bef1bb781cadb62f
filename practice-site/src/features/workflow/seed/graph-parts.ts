import type { ConnectionEnd, GraphNode } from '@velmora/core/workflow/graph/workflow-graph';

/** A node of a seeded graph, at a column and a row of cards. */
export const node = (
  name: string,
  type: string,
  [column, row]: readonly [number, number],
  parameters: Readonly<Record<string, unknown>> = {},
  more: Partial<GraphNode> & Readonly<Record<string, unknown>> = {},
): GraphNode => ({
  id: `node-${name}`,
  name,
  type,
  typeVersion: 1,
  position: [column * 224, row * 160],
  parameters,
  ...more,
});

/**
 * Returns the connections of one output. Each leads to the first input of a node, unless the number of another input is
 * given.
 */
export const to = (...names: (string | readonly [name: string, input: number])[]): ConnectionEnd[] =>
  names.map((end) => {
    const [name, index] = typeof end === 'string' ? [end, 0] : end;
    return { node: name, type: 'main', index };
  });
