/*
 * Answers the requests by which an agent's form fills its pick lists: model keys, mail and account
 * credentials, skills, knowledge and tools. Each handler goes through `askedAgent`, which checks
 * the person's right on the agent named in the path and hands back its row, and only then are the
 * choices for that agent read.
 */
import { agentChoiceEndpoints as endpoints } from '@velmora/core/ai-agent/settings/agents/agent-choice-requests';
import { AI_MODEL_KEY_ROWS } from '@velmora/core/ai-agent/settings/models/model-picks';
import { serve } from '../../../../kit/serve';
import type { Site } from '../../../../kit/site';
import { credentialsOfAgent } from '../../../credentials/credential-kind';
import { agentRights, type CustomAgentRow } from './agent-kind';
import { knowledgeOf, knowledgeOfferOf } from './agent-knowledge';
import { catalogueOf, workflowToolsOf } from './agent-tools';

/**
 * The choices that an agent's form offers. Credentials and further pages are listed only for those who may edit the
 * agent.
 */
export const choiceRoutes = [
  serve(endpoints.modelKeys, (request, site) => {
    const agent = askedAgent(site, request, 'edit');
    // The answer has one property per `choices` name in `AI_MODEL_KEY_ROWS`, holding the agent's
    // credentials for that row's `lab`. Two rows with the same `choices` would leave only the
    // later one.
    return Object.fromEntries(
      AI_MODEL_KEY_ROWS.map(({ choices, lab }) => [choices, credentialsOfAgent(site, agent.id, lab)]),
    );
  }),
  serve(endpoints.mailCredentials, (request, site) => ({
    data: credentialsOfAgent(site, askedAgent(site, request, 'edit').id, 'mail'),
  })),
  serve(endpoints.accountCredentials, (request, site) => ({
    data: credentialsOfAgent(site, askedAgent(site, request, 'edit').id, request.query.type),
  })),
  serve(endpoints.skills, (request, site) =>
    site.services.customAgents.choicesOf(askedAgent(site, request, 'view').id),
  ),
  serve(endpoints.knowledge, (request, site) => knowledgeOf(site, askedAgent(site, request, 'view'))),
  serve(endpoints.knowledgeOffer, (request, site) =>
    knowledgeOfferOf(site, askedAgent(site, request, 'edit'), request.query.search),
  ),
  serve(endpoints.tools, (request, site) => catalogueOf(site, askedAgent(site, request, 'view'))),
  serve(endpoints.workflowTools, (request, site) => workflowToolsOf(site, askedAgent(site, request, 'view'))),
];

/**
 * Handlers for changing and deleting an agent use this too, so the right they pass is the whole
 * difference between them at this step.
 */
export function askedAgent(
  site: Site,
  { person, params }: { person: { id: string }; params: { id: string } },
  right: 'view' | 'edit' | 'own',
): CustomAgentRow {
  agentRights.require(site, person.id, params.id, right);
  // The `!` checks nothing at run time. It leans on the `require` above to have stopped an id that
  // has no row, so the two lines must keep this order.
  return site.tables.customAgents.get(params.id)!;
}
