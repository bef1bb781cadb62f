import { isDeepStrictEqual } from 'node:util';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import { EMPTY_GRAPH } from '@velmora/core/workflow/graph/workflow-graph';
import { nodeFormEndpoints } from '@velmora/core/workflow/node-form/node-form-endpoints';
import { serve } from '../../../kit/serve';
import { graphOf } from '../../scheduled-work/work-graph';
import { requireShallow } from '../graph-from-client';
import { scopeOf } from '../runs/engine-items';
import { expressionNames } from '../runs/expression-names';
import { inputsFrom, outputsBefore } from '../runs/stored-outputs';
import { workOut } from '../sandbox/expressions';
import { askedWorkflow } from '../workflow-kind';

/**
 * The routes for what the form of a node shows before a run: the items that the node would receive, and the results of
 * its Expressions. No node runs for this. A workflow that was never saved counts as one without nodes.
 */
export const previewRoutes = [
  serve(nodeFormEndpoints.nodeInput, ({ person, params, body }, site) => {
    const workflow = askedWorkflow(site, person.id, params.id, 'view');
    const { id } = workflow;
    const graph = graphOf(site, workflow) ?? EMPTY_GRAPH;
    requireShallow(body);
    const outputs = outputsBefore(site.tables, id, graph, body.node_name, body.pin_data);
    const items = inputsFrom(graph, body.node_name, outputs).flat();
    return {
      data: { items: items.map(({ json }) => json), files: items.map(({ binary }) => binary ?? null) },
    };
  }),

  serve(nodeFormEndpoints.nodePreview, async ({ person, params, body }, site) => {
    const workflow = askedWorkflow(site, person.id, params.id, 'view');
    requireShallow(body);
    const { id } = workflow;
    const graph = graphOf(site, workflow) ?? EMPTY_GRAPH;
    const outputs = outputsBefore(site.tables, id, graph, body.node_name, body.pin_data);
    const binary = isPlainRecord(body.binary) ? body.binary : undefined;
    // The request does not say from which items its item was made, so take that from the equal item of the node's
    // input.
    const { from } =
      inputsFrom(graph, body.node_name, outputs)
        .flat()
        .find(({ json }) => isDeepStrictEqual(json, body.item)) ?? {};
    const scope = scopeOf(expressionNames(site, workflow), [{ json: body.item, binary, from }], outputs);

    const fields = Object.entries(body.fields);
    const results = await workOut(
      site.services.workflowRuns.sandbox,
      scope,
      fields.map(([, value]) => ({ value, item: 0 })),
    );
    const worked = fields.map(([key], at) => ({ key, result: results[at]! }));
    return {
      data: {
        values: Object.fromEntries(
          worked.flatMap(({ key, result }) => ('value' in result ? [[key, result.value]] : [])),
        ),
        errors: Object.fromEntries(
          worked.flatMap(({ key, result }) => ('error' in result ? [[key, result.error]] : [])),
        ),
      },
    };
  }),
];
