import type { Employee } from '@velmora/core/conversation/conversation';
import type { SiteTables } from '../../kit/feature';
import { invalid } from '../../kit/refusal';
import type { PersonRow } from '../../shared/people';

/** People who have not finished signing up cannot be written to yet. */
export const isEmployee = (person: PersonRow) => person.emailVerified && !person.phoneVerificationRequired;

export const employeeRecord = ({ id, name, email }: PersonRow): Employee => ({ id, name, email });

export const hasName = ({ name }: { name: string }, search: string) =>
  name.toLowerCase().includes(search.trim().toLowerCase());

/** The people of these ids, each once. An unknown id ends the request with a 422 on `field`. */
export function peopleNamed(tables: SiteTables, ids: string[], field: string): PersonRow[] {
  return [...new Set(ids)].map((id) => {
    const person = tables.people.get(id);
    if (!person) throw invalid({ [field]: ['找不到這位使用者。'] });
    return person;
  });
}
