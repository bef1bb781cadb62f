/*
 * Lists the credentials that a node's form can offer: for a saved workflow those the workflow may
 * use, for a new one those that credentialsForNew gives for the person.
 */
import { nodeFormEndpoints } from '@velmora/core/workflow/node-form/node-form-endpoints';
import { serve } from '../../../kit/serve';
import { credentialsForNew, mayUseCredential, type CredentialRow } from '../../credentials/credential-kind';
import { askedWorkflow } from '../workflow-kind';

export const credentialRoutes = [
  serve(nodeFormEndpoints.credentials, ({ person, params }, site) => {
    const { id: workflowId } = askedWorkflow(site, person.id, params.id, 'view');
    const usable = site.tables.credentials.all().filter(({ id }) => mayUseCredential(site, workflowId, id));
    return { data: usable.map(withoutSecrets) };
  }),

  serve(nodeFormEndpoints.newWorkflowCredentials, ({ person }, site) => ({
    data: credentialsForNew(site, person.id).map(withoutSecrets),
  })),
];

/**
 * Names the fields to send one by one, so the rest of the row stays on the server.
 */
const withoutSecrets = ({ id, name, type }: CredentialRow) => ({ id, name, type });
