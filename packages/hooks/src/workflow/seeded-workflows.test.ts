import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, it } from 'vitest';
import { createEditorStore } from './editor-store';
import { createNodeSettingsStore, hasUnsavedWork } from './node-form/node-settings-store';

/** Copies the graph with all nodes at the same position, so that positions are ignored. */
const unplaced = ({ nodes, ...more }: WorkflowGraph) => ({
  ...more,
  nodes: nodes.map((node) => ({ ...node, position: null })),
});

it("opening a node changes nothing in the site's workflows, and moving it changes only its position", async () => {
  const { site, http } = await openSite({ seeds: ['workflow'] });
  for (const { id, graph: held } of site.tables.workflows.where({ ownerId: 'lin' })) {
    const editor = createEditorStore({ http, onWorkflow() {} });
    const { open, save, nodeTypesRead, typeOf, graph } = editor.getState();
    await nodeTypesRead();
    await open(id);
    const settings = createNodeSettingsStore({ graph, typeOf });
    for (const { name } of graph.getState().graph.nodes) {
      settings.getState().open(name);
      settings.getState().close();
    }
    expect(hasUnsavedWork(graph, settings)).toBe(false);

    const { name } = graph.getState().graph.nodes[1]!;
    graph.getState().move(name, [1600, 160]);
    expect(await save()).toBe(true);
    const saved = site.tables.workflows.get(id)!.graph!;
    expect(unplaced(saved)).toEqual(unplaced(held!));
    const moved = saved.nodes.filter(
      ({ position }, at) => String(position) !== String(held!.nodes[at]!.position),
    );
    expect(moved.map((node) => node.name)).toEqual([name]);
  }
});
