import { WORKFLOW_KIND } from '@velmora/core/permission/grantee-kinds';
import type { Site } from '../../kit/site';
import { definePermissions } from '../../shared/permission/define-permissions';
import type { Belonging } from '../../shared/permission/grantees';
import { EDIT, VIEW } from '../../shared/permission/permission-kind';

/** What opens another service. Its `data` never leaves the site. */
export interface CredentialRow extends Belonging {
  id: string;
  name: string;
  type: string;
  data: Readonly<Record<string, string>>;
}

/** A workflow uses a credential whose list names it. */
export const credentialRights = definePermissions({
  name: 'credential',
  path: '/credential/api/credentials',
  words: [EDIT, VIEW],
  move: 'replace',
  starting: { executors: ['view'] },
  find: ({ tables }, id) => tables.credentials.get(id),
  write: ({ tables }, id, belonging) => tables.credentials.patch(id, belonging),
});

export const mayUseCredential = (site: Site, workflowId: string, id: string): boolean =>
  credentialRights.may(site, { kind: WORKFLOW_KIND, id: workflowId }, id, 'view');

/** Those that a private workflow which the person has yet to make could use. */
export const credentialsForNew = (site: Site, ownerId: string): CredentialRow[] =>
  site.tables.credentials
    .where({ ownerId, projectId: null })
    .filter(({ id }) =>
      credentialRights.lists.get(site, id).some(({ kind }) => kind === 'private_workflows'),
    );
