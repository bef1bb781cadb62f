import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import { exportGraph } from '@velmora/core/workflow/transfer/export-graph';
import { nodeTypeWith } from '@velmora/test-kit/workflow/node-fields';
import { expect, it } from 'vitest';
import { COPY_FAILED, createCanvasClipboard, NO_NODE_TYPES, NO_WORKFLOW_TEXT } from './canvas-clipboard';
import { createGraphStore } from './graph-store';

const node = (name: string): GraphNode => ({ id: `id-${name}`, name, type: 'code', position: [0, 0] });

const shop: WorkflowGraph = {
  nodes: [node('取資料'), node('寄信')],
  connections: { 取資料: { main: [[{ node: '寄信', type: 'main', index: 0 }]] } },
};

/**
 * Each call gives a fresh store, already loaded as 'shop'. `typeOf` answers version 3 for every
 * type name, which differs from the 1 that copied text gets for nodes without a version, so the
 * tests can tell the two rules apart.
 */
function openClipboard() {
  const typeOf = () => ({ typeVersion: 3 }) as NodeType;
  const store = createGraphStore({ typeOf });
  store.getState().setGraph(shop, 'shop');
  const device = {
    text: '',
    accepts: true,
    writeText: (text: string) => {
      if (device.accepts) device.text = text;
      return Promise.resolve(device.accepts);
    },
  };
  // The promise runs its callback at once, so this empty function has been replaced by the real
  // `resolve` before the object below is returned.
  let answerTypes = (_read: boolean) => {};
  const types = new Promise<boolean>((resolve) => (answerTypes = resolve));
  const typesRead = () => types;
  const clipboard = createCanvasClipboard({ graph: store, clipboard: device, typeOf, typesRead });
  const names = () => store.getState().graph.nodes.map(({ name }) => name);
  return { store, device, answerTypes, clipboard, names };
}

it('removes only nodes that were copied to the clipboard, even if they were renamed meanwhile', async () => {
  const { store, device, clipboard, names } = openClipboard();
  device.accepts = false;
  expect(await clipboard.cut(['寄信'])).toBe(COPY_FAILED);
  expect(names()).toEqual(['取資料', '寄信']);

  // `cut` runs up to the clipboard write before it hands back its promise. The text therefore
  // holds the old name 寄信, while the rename comes before the removal, which must find the node by
  // its id.
  device.accepts = true;
  const cut = clipboard.cut(['寄信']);
  store.getState().rename('寄信', '通知');
  expect(await cut).toBe('');
  expect(names()).toEqual(['取資料']);
  expect(JSON.parse(device.text)).toEqual({ nodes: [{ ...node('寄信'), typeVersion: 1 }], connections: {} });

  // The reloaded graph has a node with the same id again, so only the changed `loadCount` keeps
  // the late cut from removing it.
  const late = clipboard.cut(['取資料']);
  store.getState().setGraph(shop, 'copy');
  await late;
  expect(names()).toEqual(['取資料', '寄信']);
});

it('pastes once the node types are known, and only into the workflow that was open', async () => {
  const { store, answerTypes, clipboard, names } = openClipboard();
  const before = store.getState().graph;
  // The node types are still unanswered here, so both calls must return before they wait for them,
  // or the test would hang.
  expect(await clipboard.paste(' \n', [0, 0])).toEqual({ added: [], trouble: '' });
  expect(await clipboard.paste('明天見', [0, 0])).toEqual({ added: [], trouble: NO_WORKFLOW_TEXT });
  expect(store.getState().graph).toBe(before);

  // Both pastes wait for the same answer, but the first began under 'shop' and the second under
  // 'copy'. If the first one were also added, four new nodes would appear instead of two.
  const dropped = clipboard.paste(JSON.stringify(shop), [0, 0]);
  store.getState().setGraph(shop, 'copy');
  const pasted = clipboard.paste(JSON.stringify(shop), [32, 32]);
  answerTypes(true);
  expect(await dropped).toEqual({ added: [], trouble: '' });
  expect(await pasted).toEqual({ added: ['取資料 2', '寄信 2'], trouble: '' });
  expect(names()).toEqual(['取資料', '寄信', '取資料 2', '寄信 2']);
  expect(store.getState().graph.nodes[2]).toMatchObject({ typeVersion: 3, position: [32, 32] });
});

it('reports that the node types are missing, but can still duplicate', async () => {
  const { store, answerTypes, clipboard } = openClipboard();
  answerTypes(false);
  expect(await clipboard.paste(JSON.stringify(shop), [0, 0])).toEqual({ added: [], trouble: NO_NODE_TYPES });
  // Duplicating neither waits for the types nor fills in versions, so the new node has no
  // `typeVersion`, just like its source.
  expect(clipboard.duplicate(['寄信'], [64, 64])).toEqual(['寄信 2']);
  expect(store.getState().graph.nodes[2]).not.toHaveProperty('typeVersion');
});

it('a webhook that is pasted from an exported file keeps the password that the file leaves out', async () => {
  const type = {
    ...nodeTypeWith([{ key: 'path' }, { key: 'secret', kind: 'password' }], 'web'),
    group: 'trigger',
  };
  const typeOf = () => type;
  const store = createGraphStore({ typeOf });
  const webhook = { ...node('收訂單'), type: 'web', parameters: { path: 'orders', secret: 's' } };
  store.getState().setGraph({ nodes: [webhook] }, 'shop');
  const device = { writeText: async () => true };
  const clipboard = createCanvasClipboard({
    graph: store,
    clipboard: device,
    typeOf,
    typesRead: async () => true,
  });
  const exported = exportGraph(store.getState().graph, { typeOf, credentials: [] });
  // The name of the field must be missing too, not just its value.
  expect(exported).not.toContain('secret');
  await clipboard.paste(exported, [0, 0]);
  // The webhook is still on the canvas, so the paste takes 's' from its parameters and the new
  // node at index 1 gets both values.
  expect(store.getState().graph.nodes[1]?.parameters).toEqual(webhook.parameters);
});
