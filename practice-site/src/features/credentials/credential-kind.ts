import { AGENT_KIND, WORKFLOW_KIND } from '@velmora/core/permission/grantee-kinds';
import type { Site } from '../../kit/site';
import { definePermissions } from '../../shared/permission/define-permissions';
import { ownerAndPlaceIn } from '../../shared/permission/owner-and-place-in';
import type { Asker, Belonging } from '../../shared/permission/grantees';
import { EDIT, VIEW } from '../../shared/permission/permission-kind';

/** A secret for another service. A person typed it, or connected their account by signing in there. */
export interface CredentialRow extends Belonging {
  id: string;
  name: string;
  /** One of the kinds that are typed, a connected account ("github", "google"), or a Facebook page. */
  type: string;
  /** What was typed, or the tokens of the sign-in. It never leaves the site. */
  data: Readonly<Record<string, string>>;
  /** The name of the account or Facebook page at its service. */
  login?: string;
  status?: 'connected' | 'reconnect_needed' | 'stopped';
  /** Only set for a Facebook page. */
  brand?: string | null;
  updatedAt?: string;
}

export const GITHUB_ACCOUNT = 'github';
export const GOOGLE_ACCOUNT = 'google';
export const FACEBOOK_PAGE = 'facebook_page';

/** An AI Agent or a workflow may use a credential if the credential's Grant List names it, with any right. */
export const credentialRights = definePermissions({
  name: 'credential',
  path: '/credential/api/credentials',
  rights: [EDIT, VIEW],
  move: 'clear',
  starting: { executors: ['edit'] },
  ...ownerAndPlaceIn('credentials'),
});

const mayUse = (site: Site, executor: Asker, id: string): boolean =>
  site.tables.credentials.get(id)?.status !== 'stopped' && credentialRights.may(site, executor, id, 'view');

export const mayUseCredential = (site: Site, workflowId: string, id: string): boolean =>
  mayUse(site, { kind: WORKFLOW_KIND, id: workflowId }, id);

/** The credentials of one type that an agent's form offers. */
export const credentialsOfAgent = (site: Site, agentId: string, type: string) =>
  site.tables.credentials
    .where({ type })
    .filter(({ id }) => mayUse(site, { kind: AGENT_KIND, id: agentId }, id))
    .map(({ id, name, status }) => ({ id, name, status }));

/** The credentials that a new private workflow of the person could use. */
export const credentialsForNew = (site: Site, ownerId: string): CredentialRow[] =>
  site.tables.credentials
    .where({ ownerId, projectId: null })
    .filter(({ id }) =>
      credentialRights.lists.get(site, id).some(({ kind }) => kind === 'private_workflows'),
    );
