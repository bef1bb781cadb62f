import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { isSameText } from '../../text/same-text';

const MEMORY_PATH = '/settings/api/memory';
const FACTS_PATH = `${MEMORY_PATH}/facts`;

const count = v.fallback(v.pipe(v.number(), v.finite()), 0);
const time = v.fallback(v.nullable(v.string()), null);
const fact = v.object({
  id: idAsText,
  number: v.number(),
  text: v.string(),
  created_at: time,
  updated_at: time,
});

/** Every request returns the complete memory. Only the site checks its limits. */
const answer = v.object({
  enabled: v.fallback(v.boolean(), true),
  used_tokens: count,
  token_limit: count,
  character_limit: count,
  facts: v.fallback(rowsOf(fact), []),
});

export type Memory = v.InferOutput<typeof answer>;
export type MemoryFact = v.InferOutput<typeof fact>;

const factBody = v.object({ text: v.string() });

export const memoryEndpoints = {
  read: endpoint({ method: 'GET', path: MEMORY_PATH, answer }),
  turn: endpoint({
    method: 'PATCH',
    path: MEMORY_PATH,
    body: v.object({ enabled: v.boolean() }),
    whenLost: 'again',
    answer,
  }),
  add: endpoint({
    method: 'POST',
    path: FACTS_PATH,
    body: factBody,
    whenLost: 'if-missing',
    answer,
  }),
  change: endpoint({ method: 'PATCH', path: `${FACTS_PATH}/:id`, body: factBody, whenLost: 'again', answer }),
  remove: endpoint({ method: 'DELETE', path: `${FACTS_PATH}/:id`, whenLost: 'if-missing', answer }),
  clear: endpoint({ method: 'DELETE', path: FACTS_PATH, whenLost: 'again', answer }),
};

export const readMemory = (http: HttpClient) => call(http, memoryEndpoints.read);

export const saveMemorySwitch = (http: HttpClient, enabled: boolean) =>
  call(http, memoryEndpoints.turn, { body: { enabled } });

export async function addMemoryFact(http: HttpClient, text: string): Promise<Memory> {
  const look = lookInList(memoryEndpoints.add, {
    read: async () => (await readMemory(http)).facts,
    isSent: (fact) => isSameText(fact.text, text),
    answerOf: () => readMemory(http),
  });
  return call(http, memoryEndpoints.add, { body: { text }, look });
}

export const changeMemoryFact = (http: HttpClient, id: string, text: string) =>
  call(http, memoryEndpoints.change, { params: { id }, body: { text } });

export const deleteMemoryFact = (http: HttpClient, id: string) =>
  call(http, memoryEndpoints.remove, {
    params: { id },
    async look() {
      const memory = await readMemory(http);
      return memory.facts.some((fact) => fact.id === id) ? null : memory;
    },
  });

export const clearMemory = (http: HttpClient) => call(http, memoryEndpoints.clear);
