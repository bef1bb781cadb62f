/*
 * Keeps the short facts that the agent may remember about a person, within a limit for each fact
 * and one for all together. The routes that add or change a fact call `refusalOfFact` before they
 * write, because the writing itself checks nothing. Every route answers with the whole Memory,
 * read again after the change.
 */
import { type Memory, memoryEndpoints as endpoints } from '@velmora/core/settings/memory/memory-requests';
import type { SiteTables } from '../../kit/feature';
import { found, invalid } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import type { Site } from '../../kit/site';
import { changeSettings, settingsOf } from './rows';

const CHARACTER_LIMIT = 200;
/** This site counts one token for each character. */
const TOKEN_LIMIT = 2000;

export const memoryRoutes = [
  serve(endpoints.read, ({ person }, { tables }) => memoryOf(tables, person.id)),

  serve(endpoints.turn, ({ person, body }, { tables }) => {
    // Turning the Memory off only changes the setting; the facts stay and are still listed.
    changeSettings(tables, person.id, { usesMemory: body.enabled });
    return memoryOf(tables, person.id);
  }),

  serve(endpoints.add, ({ person, body }, site) => {
    const refused = refusalOfFact(site.tables, person.id, body.text);
    if (refused) return invalid({ text: [refused] });
    addFact(site, person.id, body.text);
    return memoryOf(site.tables, person.id);
  }),

  serve(endpoints.change, ({ person, params, body }, { tables, time }) => {
    const { id } = ownFact(tables, person.id, params.id);
    // Passing the id leaves the old text out of the total. With 1950 tokens in use, 100 of them in
    // this fact, a new text of 150 gives 1850 + 150 = 2000 and fits.
    const refused = refusalOfFact(tables, person.id, body.text, id);
    if (refused) return invalid({ text: [refused] });
    tables.memoryFacts.patch(id, { text: body.text.trim(), updatedAt: time() });
    return memoryOf(tables, person.id);
  }),

  serve(endpoints.remove, ({ person, params }, { tables }) => {
    tables.memoryFacts.remove(ownFact(tables, person.id, params.id).id);
    return memoryOf(tables, person.id);
  }),

  serve(endpoints.clear, ({ person }, { tables }) => {
    tables.memoryFacts.removeWhere({ personId: person.id });
    return memoryOf(tables, person.id);
  }),
];

export function addFact({ tables, time }: Site, personId: string, text: string) {
  // The 0 makes the first fact number 1. Gaps are not filled: after removing 2 from 1, 2, 3 the
  // next is 4. Removing the highest number frees it for use again.
  const number = Math.max(0, ...tables.memoryFacts.where({ personId }).map((fact) => fact.number)) + 1;
  return tables.memoryFacts.add({
    personId,
    number,
    text: text.trim(),
    createdAt: time(),
    updatedAt: time(),
  });
}

/** Why the Memory does not take these words, or null. */
export function refusalOfFact(
  tables: SiteTables,
  personId: string,
  text: string,
  replacesId?: string,
): string | null {
  const length = lengthOf(text.trim());
  if (length === 0 || length > CHARACTER_LIMIT) return `一則記憶必須是 1 到 ${CHARACTER_LIMIT} 個字。`;
  const others = tables.memoryFacts.where({ personId }).filter(({ id }) => id !== replacesId);
  // A total of exactly 2000 is still accepted.
  return tokensOf(others) + length > TOKEN_LIMIT ? '記憶已滿，請先刪除一些記憶。' : null;
}

function memoryOf(tables: SiteTables, personId: string): Memory {
  const facts = tables.memoryFacts.where({ personId }).toSorted((one, other) => other.number - one.number);
  return {
    enabled: settingsOf(tables, personId).usesMemory,
    used_tokens: tokensOf(facts),
    token_limit: TOKEN_LIMIT,
    character_limit: CHARACTER_LIMIT,
    facts: facts.map(({ id, number, text, createdAt, updatedAt }) => ({
      id,
      number,
      text,
      created_at: createdAt,
      updated_at: updatedAt,
    })),
  };
}

/**
 * The search includes the person, so the id of somebody else's fact is answered like one that does
 * not exist.
 */
const ownFact = (tables: SiteTables, personId: string, id: string) =>
  found(tables.memoryFacts.find({ id, personId }), '找不到這則記憶。');

/**
 * Spreading counts code points, where `length` counts UTF-16 units: `😀` is 1 here, not 2.
 */
const lengthOf = (text: string) => [...text].length;

const tokensOf = (facts: { text: string }[]) => facts.reduce((sum, { text }) => sum + lengthOf(text), 0);
