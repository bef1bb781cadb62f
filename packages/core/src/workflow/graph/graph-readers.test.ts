/*
 * Checks two readers of a graph, one for the nodes before a node and one for its input numbers,
 * and the choice of type versions. The graphs of the first two are written as short connection
 * texts, which `graphOf` turns into nodes and connections.
 */
import { describe, expect, it } from 'vitest';
import type { NodeType } from '../node-form/node-type';
import { inputNumbersOf, parentNodesByDepth } from './graph-parents';
import { startAtTypeVersions } from './type-versions';
import type { GraphNode, WorkflowGraph } from './workflow-graph';

/** Makes a graph from connections such as "from/output > to/input". */
function graphOf(...written: string[]): WorkflowGraph {
  // Splits at each run of slashes, spaces and arrows: "A/0 > B/1" becomes A, 0, B and 1.
  const parts = written.map((connection) => connection.split(/[/> ]+/) as [string, string, string, string]);
  const connections: Record<string, { main: { node: string; type: string; index: number }[][] }> = {};
  for (const [from, fromOutput, to, toInput] of parts) {
    // Each node starts with two empty outputs, so a text can only use output 0 or 1.
    const { main } = (connections[from] ??= { main: [[], []] });
    main[Number(fromOutput)]!.push({ node: to, type: 'main', index: Number(toInput) });
  }
  // "gone" keeps its connections but never becomes a node, which gives the tests a connection from
  // a missing node.
  const names = new Set(parts.flatMap(([from, , to]) => [from, to]).filter((name) => name !== 'gone'));
  return { nodes: [...names].map((name) => node({ id: name, name })), connections };
}

const node = (more: Partial<GraphNode>): GraphNode => ({
  id: '',
  name: '',
  type: 'code',
  position: [0, 0],
  ...more,
});

describe('the nodes before a node', () => {
  // In the first case, A reaches C directly from output 1 and through B from output 0, so its
  // depth is 1 and its outputs are 1 and 0. In the second, Y is absent because no path leads from
  // it to C. In the third, C itself and the missing node are left out despite the loop.
  it.each([
    [
      ['A/0 > B/0', 'A/1 > C/0', 'B/0 > C/0'],
      ['A 1 [1,0]', 'B 1 [0]'],
    ],
    [
      ['IF/0 > Y/0', 'IF/1 > X/0', 'X/0 > C/0'],
      ['X 1 [0]', 'IF 2 [1]'],
    ],
    [['C/0 > C/0', 'C/0 > A/0', 'A/0 > C/0', 'gone/0 > C/0'], ['A 1 [0]']],
  ])('finds the nodes before C in %j', (connections, expected) => {
    const parents = parentNodesByDepth(graphOf(...connections), 'C');
    expect(parents.map(({ name, depth, outputs }) => `${name} ${depth} [${outputs.join()}]`)).toEqual(
      expected,
    );
  });

  // Inputs are counted from 1, and two connections to the same input give one number. The last
  // case is empty because only the first input is used.
  it.each([
    [['A/0 > C/0', 'B/0 > C/1'], { A: [1], B: [2] }],
    [['A/0 > C/0', 'A/1 > C/1', 'A/1 > C/0'], { A: [1, 2] }],
    [['A/0 > C/0', 'B/0 > C/0'], {}],
  ])('numbers the inputs of C in %j', (connections, expected) => {
    expect(Object.fromEntries(inputNumbersOf(graphOf(...connections), 'C'))).toEqual(expected);
  });
});

describe('type versions', () => {
  // Only the type "code" is known, with version 3.
  const typeOf = (name: string) =>
    name === 'code' ? ({ name, typeVersion: 3 } as Partial<NodeType> as NodeType) : undefined;
  const versionsOf = (nodes: GraphNode[], held?: GraphNode[]) =>
    startAtTypeVersions({ nodes }, typeOf, held && { nodes: held }).nodes.map(
      ({ typeVersion }) => typeVersion,
    );

  it('a new node gets the current version of its type', () => {
    expect(versionsOf([node({}), node({ typeVersion: 2 }), node({ type: 'other' })])).toEqual([
      3,
      2,
      undefined,
    ]);
  });

  it('an existing node keeps its version', () => {
    const held = [
      node({ id: '1', name: 'A', typeVersion: 1 }),
      node({ id: '2', name: 'B' }),
      node({ id: '3', name: 'C', typeVersion: 2 }),
    ];
    const nodes = [
      node({ id: '1', name: 'renamed' }),
      node({ id: '2', name: 'B' }),
      node({ name: 'C' }),
      // This is another node than the old A, whose id belongs to the first node.
      node({ name: 'A' }),
    ];
    // The first node is found by its id despite the new name. The second had no version and gets
    // none. The third has no matching id and is found by its name. The last counts as new and gets
    // version 3.
    expect(versionsOf(nodes, held)).toEqual([1, undefined, 2, 3]);
  });
});
