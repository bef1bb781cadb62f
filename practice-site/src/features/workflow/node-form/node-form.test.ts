/*
 * Tests the lookups of a node's form: which kinds of fields are in use, whose rights decide the
 * choices, and how a workflow's tool reaches an agent. The tests that need a site open their own
 * with just the seeds they use, so what one changes in its tables is not there for the other.
 */
import { readAgentWorkflowTools } from '@velmora/core/ai-agent/settings/agents/agent-choice-requests';
import { call } from '@velmora/core/http/endpoint';
import { locatorValue } from '@velmora/core/workflow/node-form/choices/locator-value';
import { isKnownFieldKind } from '@velmora/core/workflow/node-form/field-kinds';
import { nodeFormEndpoints } from '@velmora/core/workflow/node-form/node-form-endpoints';
import {
  readFieldColumns,
  readFieldOptions,
  searchWorkflowTablePeople,
} from '@velmora/core/workflow/node-form/node-form-requests';
import type { NodeField } from '@velmora/core/workflow/node-form/node-type';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { writeAgent } from '../../ai-agent/settings/agents/agent-kind';
import { SEEDED_CUSTOM_AGENTS } from '../../ai-agent/settings/agents/seeded-agents';
import { SEEDED_TABLES } from '../../custom-data/seed/seeded-tables';
import { NODE_TYPES } from '../node-types/node-types';
import { SEEDED_WORKFLOWS } from '../seed/seeded-workflows';
import { workflowRights } from '../workflow-kind';

test('the forms of the node types use all sixteen kinds of fields', () => {
  // Descends into nested fields, so a kind used just inside a group is counted too. A field
  // without inner fields gets an empty list, which ends the recursion.
  const kindsOf = (fields: readonly NodeField[]): string[] =>
    fields.flatMap(({ kind, fields: inner = [] }) => [kind, ...kindsOf(inner)]);
  const kinds = new Set(NODE_TYPES.flatMap(({ fields }) => kindsOf(fields)));
  // Fails when a kind is added or falls out of use, and also when a node type uses a kind that the
  // client does not know.
  expect([kinds.size, [...kinds].every(isKnownFieldKind)]).toEqual([16, true]);
});

test('the choices of a field follow the rights of the workflow, not those of the person who edits it', async () => {
  const { http } = await openSite({ seeds: ['workflow', 'customData', 'custom-agents'] });
  const asking = (workflowId: string, nodeType: string, fieldKey: string, parameters = {}) => ({
    workflowId,
    nodeType,
    fieldKey,
    parameters,
  });
  const labels = async (asked: ReturnType<typeof asking>) =>
    (await readFieldOptions(http, asked)).map(({ label }) => label);
  // The same person asks about both workflows, so a difference in the answers comes from the
  // workflow.
  const { orders, newBooks } = SEEDED_WORKFLOWS;

  expect(await labels(asking(orders, 'tableRows', 'table', { search: '書' }))).toEqual(['書籍']);
  expect(await labels(asking(newBooks, 'tableRows', 'table', { search: '書' }))).toEqual([]);
  // This workflow does get choices for another field, so the empty list above is about the table.
  expect(await labels(asking(newBooks, 'aiAssignment', 'agent'))).not.toEqual([]);
  // Plain objects inherit a property called constructor, so a bare lookup by field name would find
  // a function where there should be nothing.
  expect(await labels(asking(orders, 'tableRows', 'constructor'))).toEqual([]);

  const table = locatorValue('list', SEEDED_TABLES.books);
  const columns = await readFieldColumns(http, asking(orders, 'tableRows', 'columns', { table }));
  expect(columns.map(({ type }) => type)).toContain('select');
  // Giving the table's id directly does not help: a workflow that is not offered the table gets no
  // columns of it either.
  expect(await readFieldColumns(http, asking(newBooks, 'tableRows', 'columns', { table }))).toEqual([]);
  const people = await searchWorkflowTablePeople(http, orders, SEEDED_TABLES.books, '吳');
  expect(people.map(({ name }) => name)).toEqual(['吳思穎']);
});

test('an agent is offered the tool of a workflow that grants it, and the node counts the agents that took it', async () => {
  const { http, site } = await openSite({ seeds: ['workflow', 'custom-agents'] });
  const [id, agentId] = [SEEDED_WORKFLOWS.byHand, SEEDED_CUSTOM_AGENTS.weekly];
  const node = {
    id: 'n',
    name: '查',
    type: 'aiToolTrigger',
    position: [0, 0] as [number, number],
    parameters: { toolName: '查庫存' },
  };
  // Written straight to the table, so the workflow holds this one tool node and nothing else.
  site.tables.workflows.patch(id, { graph: { nodes: [node], connections: {} } });
  // Gives undefined both when there is no group and when the group lacks the tool.
  const offered = async () => {
    const { group } = await readAgentWorkflowTools(http, agentId);
    return group?.tools.find(({ label }) => label === '查庫存');
  };
  const usage = { params: { id }, query: { node_id: 'n' } };
  const count = async () => (await call(http, nodeFormEndpoints.aiToolUsage, usage)).data.count;

  const tool = (await offered())!;
  // Being offered a tool is not taking it: the count stays 0 until writeAgent stores the tool on
  // the agent.
  expect(await count()).toBe(0);
  writeAgent(site, agentId, { tools: [tool] });
  expect(await count()).toBe(1);

  // An empty list takes the grant away. The agent keeps the tool it had stored, which is why it
  // now turns up under notGranted instead of vanishing.
  workflowRights.lists.set(site, id, []);
  expect(await offered()).toBeUndefined();
  expect((await readAgentWorkflowTools(http, agentId)).notGranted).toMatchObject([{ name: tool.name }]);
});
