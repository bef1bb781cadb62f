/*
 * Answers the lookups of a node's form: credentials, field choices, table columns, people, and how
 * many agents took a tool. Apart from the route for new workflows, a handler first calls
 * askedWorkflow with the person and the right it needs. Credentials and table people are then
 * chosen by what the workflow itself may use.
 */
import { nodeFormEndpoints } from '@velmora/core/workflow/node-form/node-form-endpoints';
import { found } from '../../../kit/refusal';
import { serve } from '../../../kit/serve';
import { credentialsForNew, mayUseCredential, type CredentialRow } from '../../credentials/credential-kind';
import { workflowToolName } from '../../ai-agent/settings/agents/agent-tools';
import { peopleOfTable } from '../../custom-data/pick-routes';
import { askedWorkflow } from '../workflow-kind';
import { choicesOf, fieldsOfSelectedTable, mayReadTable } from './site-choices';

/** What the form of a node requests. A workflow may use things that the person who edits it cannot open. */
export const nodeFormRoutes = [
  serve(nodeFormEndpoints.credentials, ({ person, params }, site) => {
    const { id: workflowId } = askedWorkflow(site, person.id, params.id, 'view');
    const usable = site.tables.credentials.all().filter(({ id }) => mayUseCredential(site, workflowId, id));
    return { data: usable.map(withoutSecrets) };
  }),

  serve(nodeFormEndpoints.newWorkflowCredentials, ({ person }, site) => ({
    data: credentialsForNew(site, person.id).map(withoutSecrets),
  })),

  serve(nodeFormEndpoints.fieldOptions, ({ person, params, body }, site) => {
    const { id: workflowId } = askedWorkflow(site, person.id, params.id, 'view');
    // The checked workflowId comes after the spread, so it wins over one of the same name in the
    // body.
    return { data: choicesOf(site, body.node_type, body.field, { ...body, workflowId }) };
  }),

  serve(nodeFormEndpoints.fieldColumns, ({ person, params, body }, site) => {
    const { id: workflowId } = askedWorkflow(site, person.id, params.id, 'view');
    // Hands out copies of the fields and their options; a field without options keeps undefined
    // there.
    return {
      data: fieldsOfSelectedTable(site, { ...body, workflowId }).map((field) => ({
        ...field,
        options: field.options?.map((option) => ({ ...option })),
      })),
    };
  }),

  serve(nodeFormEndpoints.tablePeople, ({ person, params, query }, site) => {
    // Needs the right to edit, where the other routes here that name a workflow ask for view.
    const { id: workflowId } = askedWorkflow(site, person.id, params.id, 'edit');
    // Called for its refusal alone; the result is not needed.
    found(mayReadTable(site, workflowId, params.table), '這個工作流不能讀這個資料表。');
    return { data: peopleOfTable(site, params.table, query.q) };
  }),

  serve(nodeFormEndpoints.aiToolUsage, ({ person, params, query }, site) => {
    const { id } = askedWorkflow(site, person.id, params.id, 'view');
    // The name is made from the workflow and the node, so the count is about this node's tool. An
    // agent counts once, however many of its tools match.
    const tool = workflowToolName(id, query.node_id);
    const users = site.tables.customAgents
      .all()
      .filter(({ fields }) =>
        fields.tools.some(({ source, name }) => source === 'workflow' && name === tool),
      );
    return { data: { count: users.length } };
  }),
];

/**
 * Picks the fields by name, so one added to CredentialRow later is not sent unless it is added
 * here.
 */
const withoutSecrets = ({ id, name, type }: CredentialRow) => ({ id, name, type });
