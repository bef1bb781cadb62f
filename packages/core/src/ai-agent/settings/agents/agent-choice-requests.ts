/*
 * Describes the requests that fill the choices in an agent's form and gives each one a reader
 * function. Every reader passes the agent's id as a path parameter and hands the matching endpoint
 * to `call`. Some return the answer as it comes, while others unwrap or rename it, so that callers
 * need not know the field names of the site. The readers catch no errors, so a refused request
 * rejects and the caller has to handle it.
 */
import * as v from 'valibot';
import { call, endpoint, rowsOf } from '../../../http/endpoint';
import type { HttpClient } from '../../../http/http-client';
import { knowledgeChoicesShape, knowledgeOfferShape } from '../knowledge/knowledge-pages';
import { accountChoiceShape, credentialChoiceShape, type CredentialChoice } from '../tools/credential-slots';
import { toolCatalogueShape, toolGroupShape } from '../tools/tool-catalogue';
import { toolReferenceShape } from '../tools/tool-references';
import { AGENT_PATH } from './agent-requests';
import { skillChoicesShape } from './skill-picks';

/** The options of an agent's form. The site may refuse the three requests for credentials with a 403. */
export const agentChoiceEndpoints = {
  /**
   * The credentials that can be used as model keys, with a list for each provider. `AI_MODEL_KEY_ROWS` has the names of
   * these lists in `choices`.
   */
  modelKeys: endpoint({
    method: 'GET',
    path: `${AGENT_PATH}/model-keys`,
    answer: v.record(v.string(), rowsOf(credentialChoiceShape)),
  }),
  skills: endpoint({ method: 'GET', path: `${AGENT_PATH}/skill-choices`, answer: skillChoicesShape }),
  knowledge: endpoint({ method: 'GET', path: `${AGENT_PATH}/knowledge`, answer: knowledgeChoicesShape }),
  knowledgeOffer: endpoint({
    method: 'GET',
    path: `${AGENT_PATH}/knowledge-offer`,
    query: v.object({ search: v.optional(v.string(), '') }),
    answer: knowledgeOfferShape,
  }),
  tools: endpoint({ method: 'GET', path: `${AGENT_PATH}/tools`, answer: toolCatalogueShape }),
  workflowTools: endpoint({
    method: 'GET',
    path: `${AGENT_PATH}/workflow-tools`,
    answer: v.object({ group: v.nullish(toolGroupShape, null), not_granted: rowsOf(toolReferenceShape) }),
  }),
  mailCredentials: endpoint({
    method: 'GET',
    path: `${AGENT_PATH}/mail-credentials`,
    answer: v.object({ data: rowsOf(credentialChoiceShape) }),
  }),
  accountCredentials: endpoint({
    method: 'GET',
    path: `${AGENT_PATH}/account-credentials`,
    query: v.object({ type: v.string() }),
    answer: v.object({ data: rowsOf(accountChoiceShape) }),
  }),
};

/**
 * The answer is a record of lists, one for each provider, so there is no `data` to unwrap here.
 */
export const readAgentModelKeyChoices = (http: HttpClient, id: string) =>
  call(http, agentChoiceEndpoints.modelKeys, { params: { id } });

export const readAgentSkillChoices = (http: HttpClient, id: string) =>
  call(http, agentChoiceEndpoints.skills, { params: { id } });

export const readAgentKnowledgeChoices = (http: HttpClient, id: string) =>
  call(http, agentChoiceEndpoints.knowledge, { params: { id } });

/**
 * The search text goes into the query as given. An empty string is also the default of the
 * endpoint's query shape.
 */
export const readAgentKnowledgeOffer = (http: HttpClient, id: string, search: string) =>
  call(http, agentChoiceEndpoints.knowledgeOffer, { params: { id }, query: { search } });

export const readToolCatalogue = (http: HttpClient, id: string) =>
  call(http, agentChoiceEndpoints.tools, { params: { id } });

/**
 * Renames the site's `not_granted` for the callers. The group is null if the site has none to
 * give, since the answer shape accepts a missing group and defaults it to null.
 */
export async function readAgentWorkflowTools(http: HttpClient, id: string) {
  const { group, not_granted } = await call(http, agentChoiceEndpoints.workflowTools, { params: { id } });
  return { group, notGranted: not_granted };
}

/**
 * Returns the rows without their `data` wrapper. The await must stay inside the parentheses,
 * because `data` belongs to the answer and not to the promise.
 */
export async function readAgentMailCredentials(http: HttpClient, id: string): Promise<CredentialChoice[]> {
  return (await call(http, agentChoiceEndpoints.mailCredentials, { params: { id } })).data;
}

/**
 * Unlike the mail credentials, these are asked for by type, so one call covers one type and
 * another type needs another request.
 */
export async function readAgentAccountCredentials(
  http: HttpClient,
  id: string,
  type: string,
): Promise<CredentialChoice[]> {
  return (await call(http, agentChoiceEndpoints.accountCredentials, { params: { id }, query: { type } }))
    .data;
}
