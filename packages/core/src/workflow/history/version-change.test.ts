/*
 * Compares the current graph with an earlier state, first as a plain graph difference and then as
 * the summary of a whole version record. `NOW` is the starting side of every comparison. It can be
 * shared because edits return new graphs.
 */
import { expect, it } from 'vitest';
import { updateNode } from '../graph/graph-edits';
import type { GraphNode, WorkflowGraph } from '../graph/workflow-graph';
import { draftOf, nodeChangesOf } from '../node-form/node-settings-rules';
import {
  changesNothing,
  diffGraphs,
  shownVersion,
  versionChange,
  workflowHistoryPath,
} from './version-change';

const node = (id: string, name: string, more: Partial<GraphNode> = {}): GraphNode => ({
  id,
  name,
  type: 't',
  position: [0, 0],
  ...more,
});
const connected = (to: string) => ({ 開始: { main: [[{ node: to, type: 'main', index: 0 }]] } });
const NOW: WorkflowGraph = {
  nodes: [node('1', '開始'), node('2', '寄信', { parameters: { to: 'a' } }), node('3', '新的')],
  connections: connected('寄信'),
};

it('finds what restoring a version would change', () => {
  // Node 1 has moved, but moves are only reported when nothing else differs. Its connection leads
  // to id 2 in both graphs, so the new name of the target does not make 開始 count as changed.
  const before: WorkflowGraph = {
    nodes: [
      node('1', '開始', { position: [160, 0] }),
      node('2', '通知', { parameters: { to: 'b' } }),
      node('4', '舊的'),
    ],
    connections: connected('通知'),
  };
  // Node 2 is in two lists, because its name and its `to` value both differ. `changed` uses the
  // name from the second graph.
  expect(diffGraphs(NOW, before)).toEqual({
    added: ['舊的'],
    removed: ['新的'],
    renamed: [{ from: '寄信', to: '通知' }],
    changed: ['通知'],
  });
  const same = { added: [], removed: [], renamed: [], changed: [] };
  expect(diffGraphs(NOW, NOW)).toEqual(same);
  // A connection to another node and a moved node count as changes too.
  expect(diffGraphs(NOW, { ...NOW, connections: connected('新的') })).toEqual({ ...same, changed: ['開始'] });
  const [, ...others] = NOW.nodes;
  const moved = { ...NOW, nodes: [node('1', '開始', { position: [160, 0] }), ...others] };
  expect(diffGraphs(NOW, moved)).toEqual({ ...same, changed: ['開始'] });

  // The dialog of a node saves all settings, even those that were not edited.
  const written = updateNode(NOW, '新的', nodeChangesOf({}, draftOf(node('3', '新的'))));
  expect(diffGraphs(NOW, written)).toEqual(same);
  expect(diffGraphs(NOW, updateNode(written, '新的', { disabled: true })).changed).toEqual(['新的']);

  const version = (content: Record<string, unknown>) =>
    ({ id: '9', content, created_at: null, starting: false }) as never;
  const basics = { name: '訂單', description: null };
  const change = versionChange(NOW, basics, version({ name: '舊名', description: '說明', graph: NOW }));
  expect(change).toEqual({ ...same, name: { from: '訂單', to: '舊名' }, description: true });
  // A missing description and a current one of null both compare as empty text.
  expect(changesNothing(versionChange(NOW, basics, version({ name: '訂單', graph: NOW })))).toBe(true);

  const broken = version({ graph: { nodes: 'x' } });
  // Picking '8' while record '9' is held counts as not loaded yet, not as unreadable.
  expect([shownVersion(broken, '9').unreadable, shownVersion(broken, '8').unreadable]).toEqual([true, false]);
  // The slash is encoded, so the id stays one path segment.
  expect(workflowHistoryPath('a/b')).toBe('/workflow/api/workflows/a%2Fb');
});
