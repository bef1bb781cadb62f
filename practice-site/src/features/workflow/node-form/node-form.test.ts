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
import { SEEDED_TABLES } from '../../custom-data/seed/seeded-tables';
import { NODE_TYPES } from '../node-types/node-types';
import { SEEDED_WORKFLOWS } from '../seed/seeded-workflows';

test('the forms of the node types use all sixteen kinds of fields', () => {
  const kindsOf = (fields: readonly NodeField[]): string[] =>
    fields.flatMap(({ kind, fields: inner = [] }) => [kind, ...kindsOf(inner)]);
  const kinds = new Set(NODE_TYPES.flatMap(({ fields }) => kindsOf(fields)));
  expect([kinds.size, [...kinds].every(isKnownFieldKind)]).toEqual([16, true]);
});

test('a field is offered what the workflow may reach, whoever edits it', async () => {
  const { http } = await openSite({ seeds: ['workflow', 'customData', 'custom-agents'] });
  const asking = (workflowId: string, nodeType: string, fieldKey: string, parameters = {}) => ({
    workflowId,
    nodeType,
    fieldKey,
    parameters,
  });
  const labels = async (asked: ReturnType<typeof asking>) =>
    (await readFieldOptions(http, asked)).map(({ label }) => label);
  const { orders, newBooks } = SEEDED_WORKFLOWS;

  expect(await labels(asking(orders, 'tableRows', 'table', { search: '書' }))).toEqual(['書籍']);
  expect(await labels(asking(newBooks, 'tableRows', 'table', { search: '書' }))).toEqual([]);
  expect(await labels(asking(newBooks, 'aiAssignment', 'agent'))).not.toEqual([]);
  expect(await labels(asking(orders, 'tableRows', 'constructor'))).toEqual([]);

  const table = locatorValue('list', SEEDED_TABLES.books);
  const columns = await readFieldColumns(http, asking(orders, 'tableRows', 'columns', { table }));
  expect(columns.map(({ type }) => type)).toContain('select');
  expect(await readFieldColumns(http, asking(newBooks, 'tableRows', 'columns', { table }))).toEqual([]);
  const people = await searchWorkflowTablePeople(http, orders, SEEDED_TABLES.books, '吳');
  expect(people.map(({ name }) => name)).toEqual(['吳思穎']);
  const usage = { params: { id: orders }, query: { node_id: 'no-node' } };
  expect((await call(http, nodeFormEndpoints.aiToolUsage, usage)).data.count).toBe(0);
});
