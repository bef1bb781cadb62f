import { AGENT_KIND, WORKFLOW_KIND } from '@velmora/core/permission/grantee-kinds';
import { byName } from '@velmora/core/ai-agent/settings/lists/list-rows';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import { ownValue } from '@velmora/core/value/own-value';
import { locatorValueOf } from '@velmora/core/workflow/node-form/choices/locator-value';
import { textOf } from '@velmora/core/workflow/node-form/held-values';
import type { FieldChoice } from '@velmora/core/workflow/node-form/node-type';
import { AI_ASSIGNMENT } from '@velmora/core/workflow/run/run-assignment';
import type { Site } from '../../../kit/site';
import { enabledFieldsOf, type StoredTable } from '../../custom-table/stored-table';
import { tableRights } from '../../custom-table/table-rights';
import { writableConversations } from '../../scheduled-work/scheduled-work';
import { AI_REPLY, TABLE_ROWS } from '../node-types/action-types';
import { RUN_WORKFLOW } from '../node-types/flow-types';
import { workflowRights } from '../workflow-kind';
import { isInSamePlace } from '../../../shared/permission/grantees';

export interface AskedChoices {
  workflowId: string;
  /** The values on which the choices depend, and the text of a search. */
  parameters: Readonly<Record<string, unknown>>;
}

const MOST_CHOICES = 50;

/**
 * The choices of each field that gets them from the site, by node type and field key. They contain only what the
 * workflow may use.
 */
const CHOICES: Readonly<Record<string, (site: Site, asked: AskedChoices) => FieldChoice[]>> = {
  [`${TABLE_ROWS}.table`]: (site, { workflowId, parameters }) =>
    namedChoices(
      site.tables.customTables.all().filter(({ id }) => mayReadTable(site, workflowId, id)),
      parameters,
    ),
  [`${TABLE_ROWS}.sortBy`]: (site, asked) =>
    fieldsOfSelectedTable(site, asked).map(({ id, name }) => ({ value: String(id), label: name })),
  [`${AI_ASSIGNMENT}.agent`]: (site, { workflowId, parameters }) =>
    namedChoices(agentsFor(site, workflowId), parameters),
  [`${AI_REPLY}.conversation`]: (site, { workflowId, parameters }) =>
    namedChoices(conversationsOf(site, workflowId), parameters),
  [`${RUN_WORKFLOW}.workflow`]: (site, { workflowId, parameters }) =>
    namedChoices(
      site.tables.workflows
        .all()
        .filter(
          ({ id }) => id !== workflowId && workflowRights.may(site, asWorkflow(workflowId), id, 'view'),
        ),
      parameters,
    ),
};

export const choicesOf = (site: Site, nodeType: string, field: string, asked: AskedChoices): FieldChoice[] =>
  ownValue(CHOICES, `${nodeType}.${field}`)?.(site, asked) ?? [];

/** The fields of the table that is selected in the form. */
export const fieldsOfSelectedTable = (
  site: Site,
  { workflowId, parameters }: AskedChoices,
): CustomTableField[] => {
  const table = tableFor(site, workflowId, parameters.table);
  return table ? enabledFieldsOf(table) : [];
};

/** The table that a locator names, if the workflow may read it. */
export function tableFor(site: Site, workflowId: string, locator: unknown): StoredTable | undefined {
  const { value } = locatorValueOf(locator);
  return mayReadTable(site, workflowId, value) ? site.tables.customTables.get(value) : undefined;
}

/** The agents in the same project as the workflow, or the private ones of the same owner. */
export function agentsFor({ services, tables }: Site, workflowId: string) {
  const { ownerId, projectId = null } = tables.workflows.get(workflowId)!;
  return services.executors.all(AGENT_KIND).filter((agent) => isInSamePlace(agent, { ownerId, projectId }));
}

/** The AI conversations of the workflow's owner. */
export const conversationsOf = ({ tables }: Site, workflowId: string) =>
  writableConversations(tables, tables.workflows.get(workflowId)!.ownerId).map(({ id, title }) => ({
    id,
    name: title ?? '',
  }));

export const asWorkflow = (id: string) => ({ kind: WORKFLOW_KIND, id }) as const;

export const mayReadTable = (site: Site, workflowId: string, tableId: string): boolean =>
  tableRights.may(site, asWorkflow(workflowId), tableId, 'view_rows');

function namedChoices(
  rows: readonly { id: string; name: string }[],
  { search }: AskedChoices['parameters'],
): FieldChoice[] {
  const words = textOf(search).trim().toLowerCase();
  return rows
    .filter(({ name }) => name.toLowerCase().includes(words))
    .sort(byName)
    .slice(0, MOST_CHOICES)
    .map(({ id, name }) => ({ value: id, label: name }));
}
