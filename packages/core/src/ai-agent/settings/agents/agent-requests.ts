/*
 * Describes the requests for custom agents as endpoint records, and wraps most of them in
 * functions that need only the HTTP client and an id or a body. Creating and copying also hand
 * over a look: a way to read the agent list and recognise the new agent in it. The update has no
 * wrapper here, because `saveAgent` calls it with a body that it builds from a fresh
 * `readCustomAgent`.
 */
import * as v from 'valibot';
import { addressOf, call, endpoint, rowsOf } from '../../../http/endpoint';
import { lookInList } from '../../../http/find-new';
import type { HttpClient } from '../../../http/http-client';
import { sharedTemplateCardShape } from '../../../template/template-records';
import { flag, projectsShape } from '../lists/list-rows';
import { agentPayloadShape, type CustomAgent, customAgentShape } from './custom-agent';
import { isSameText } from '../../../text/same-text';

const BASE = '/ai-agent/api/custom-agents';
/**
 * Without `as const` the type would be plain `string`, and the `:id` part would be lost to the
 * type checker.
 */
export const AGENT_PATH = `${BASE}/:id` as const;

/**
 * `shared_template_id` is left out for an agent that starts blank.
 */
const createShape = v.object({
  name: v.string(),
  place: v.string(),
  shared_template_id: v.optional(v.string()),
});

export const agentEndpoints = {
  list: endpoint({
    method: 'GET',
    path: BASE,
    answer: v.object({ data: rowsOf(customAgentShape), projects: projectsShape, can_manage: flag }),
  }),
  read: endpoint({ method: 'GET', path: AGENT_PATH, answer: customAgentShape }),
  create: endpoint({
    method: 'POST',
    path: BASE,
    body: createShape,
    whenLost: 'if-missing',
    answer: customAgentShape,
  }),
  update: endpoint({
    method: 'PATCH',
    path: AGENT_PATH,
    body: agentPayloadShape,
    whenLost: 'again',
    answer: customAgentShape,
  }),
  /** Everyone who may view an agent may copy it, and then owns the copy. */
  duplicate: endpoint({
    method: 'POST',
    path: `${AGENT_PATH}/duplicate`,
    whenLost: 'if-missing',
    answer: customAgentShape,
  }),
  templateSync: endpoint({
    method: 'POST',
    path: `${AGENT_PATH}/template-sync`,
    whenLost: 'again',
    does: 'set',
    answer: customAgentShape,
  }),
  remove: endpoint({
    method: 'DELETE',
    path: AGENT_PATH,
    whenLost: 'again',
    answer: v.object({ bound_conversations: v.fallback(v.number(), 0) }),
  }),
  /** The templates and places that the dialog 建立 AI Agent offers. `start` is the place that is picked at first. */
  templates: endpoint({
    method: 'GET',
    path: '/ai-agent/api/shared-templates',
    answer: v.object({
      data: rowsOf(sharedTemplateCardShape),
      places: rowsOf(v.object({ value: v.string(), label: v.string() })),
      start: v.string(),
    }),
  }),
};

export type CreateAgentPayload = v.InferOutput<typeof createShape>;

/** The address of an agent. Its version history is read from a path below it. */
export const customAgentAddress = (id: string) => addressOf(agentEndpoints.read, { params: { id } });

export const readCustomAgents = (http: HttpClient) => call(http, agentEndpoints.list);

export const readCustomAgent = (http: HttpClient, id: string) =>
  call(http, agentEndpoints.read, { params: { id } });

export async function createCustomAgent(http: HttpClient, body: CreateAgentPayload): Promise<CustomAgent> {
  // A second POST would make a second agent, so the look gives a way to find the one that an
  // unanswered request may have made.
  const look = lookInList(agentEndpoints.create, {
    read: async () => (await readCustomAgents(http)).data,
    // Only the name is compared; the place and the template play no part.
    isSent: ({ name }) => isSameText(name, body.name),
    // The list and the create request answer with the same shape, so a found row can stand in for
    // the answer as it is.
    answerOf: (agent) => agent,
  });
  return call(http, agentEndpoints.create, { body, look });
}

export async function duplicateCustomAgent(http: HttpClient, id: string): Promise<CustomAgent> {
  // Filled by `read` and used by `isSent`, so a read must come before the first comparison.
  let name: string | undefined;
  const look = lookInList(agentEndpoints.duplicate, {
    async read() {
      // `??=` keeps the name from the first read, so a repeated look fetches only the list again.
      name ??= (await readCustomAgent(http, id)).name;
      return (await readCustomAgents(http)).data;
    },
    // The site adds a word to the name, and may shorten it.
    isSent: (copy) => copy.is_mine && copy.name.includes(name!.slice(0, 10)),
    // The row that was found is already a whole `CustomAgent`, so it needs no further read.
    answerOf: (agent) => agent,
  });
  // The request has no body: the id in the path says what to copy, and the name of the copy is
  // known only from the site's answer or the list.
  return call(http, agentEndpoints.duplicate, { params: { id }, look });
}

export const syncCustomAgentFromTemplate = (http: HttpClient, id: string) =>
  call(http, agentEndpoints.templateSync, { params: { id } });

export const deleteCustomAgent = (http: HttpClient, id: string) =>
  call(http, agentEndpoints.remove, { params: { id } });

export const readSharedTemplates = (http: HttpClient) => call(http, agentEndpoints.templates);
