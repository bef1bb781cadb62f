/*
 * Reads and changes the facts a person's agents remember, and the switch that turns this memory on
 * or off. The requests share one answer shape, so a caller can replace its whole copy of the
 * memory after each change instead of patching it. Adding and deleting also pass a look function,
 * which reads the memory again to find out whether the change has already taken effect.
 */
import * as v from 'valibot';
import { call, endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { isSameText } from '../../text/same-text';

const MEMORY_PATH = '/settings/api/memory';
const FACTS_PATH = `${MEMORY_PATH}/facts`;

/**
 * Anything but a finite number becomes 0, so one bad count does not make the whole answer fail.
 */
const count = v.fallback(v.pipe(v.number(), v.finite()), 0);
/**
 * A missing or malformed time becomes null; the fact itself is still usable without it.
 */
const time = v.fallback(v.nullable(v.string()), null);
const factShape = v.object({
  id: idAsText,
  number: v.number(),
  text: v.string(),
  created_at: time,
  updated_at: time,
});

/** Every request returns the complete memory. Only the site checks its limits. */
const answerShape = v.object({
  enabled: v.fallback(v.boolean(), true),
  used_tokens: count,
  token_limit: count,
  character_limit: count,
  facts: v.fallback(rowsOf(factShape), []),
});

export type Memory = v.InferOutput<typeof answerShape>;
export type MemoryFact = v.InferOutput<typeof factShape>;

const factBodyShape = v.object({ text: v.string() });

/**
 * The same DELETE method removes one fact at the path with an id and every fact at the path
 * without it, so the two paths must not be mixed up.
 */
export const memoryEndpoints = {
  read: endpoint({ method: 'GET', path: MEMORY_PATH, answer: answerShape }),
  turn: endpoint({
    method: 'PATCH',
    path: MEMORY_PATH,
    body: v.object({ enabled: v.boolean() }),
    whenLost: 'again',
    answer: answerShape,
  }),
  add: endpoint({
    method: 'POST',
    path: FACTS_PATH,
    body: factBodyShape,
    whenLost: 'if-missing',
    answer: answerShape,
  }),
  change: endpoint({
    method: 'PATCH',
    path: `${FACTS_PATH}/:id`,
    body: factBodyShape,
    whenLost: 'again',
    answer: answerShape,
  }),
  remove: endpoint({
    method: 'DELETE',
    path: `${FACTS_PATH}/:id`,
    whenLost: 'if-missing',
    does: 'set',
    answer: answerShape,
  }),
  clear: endpoint({ method: 'DELETE', path: FACTS_PATH, whenLost: 'again', answer: answerShape }),
};

export const readMemory = (http: HttpClient) => call(http, memoryEndpoints.read);

export const saveMemorySwitch = (http: HttpClient, enabled: boolean) =>
  call(http, memoryEndpoints.turn, { body: { enabled } });

/**
 * The new fact has no id known to the caller, so the look can recognise it only by its text.
 */
export async function addMemoryFact(http: HttpClient, text: string): Promise<Memory> {
  const look = lookInList(memoryEndpoints.add, {
    read: async () => (await readMemory(http)).facts,
    isSent: (fact) => isSameText(fact.text, text),
    // Reads the memory once more, because the answer must be the complete memory and not just the
    // fact that was found.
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
      // Null means the fact is still there, so the deletion has not happened. For id "7" and
      // remaining facts "3" and "9", the memory just read is returned and serves as the answer.
      return memory.facts.some((fact) => fact.id === id) ? null : memory;
    },
  });

export const clearMemory = (http: HttpClient) => call(http, memoryEndpoints.clear);
