import type { ImportSettings } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import type { Site } from '../../../kit/site';
import { reachesTable } from '../../custom-table/table-answer';

/** How a text of a 人員 column matched a person. */
export type PeopleMatch = 'email' | 'name' | 'name_many' | 'none';

/** Finds people by the texts of a file, the email first. Only people with access to the table can be named in it. */
export function createPeopleMatches(site: Site, tableId: string) {
  const people = site.tables.people.all().filter(({ id }) => reachesTable(site, id, tableId));

  function matchOf(text: string, ways: ImportSettings['people']): { match: PeopleMatch; id?: string } {
    const words = text.trim().toLowerCase();
    const byEmail = ways.includes('email') && people.find(({ email }) => email.toLowerCase() === words);
    if (byEmail) return { match: 'email', id: byEmail.id };
    const named = ways.includes('name') ? people.filter(({ name }) => name.toLowerCase() === words) : [];
    if (named.length > 1) return { match: 'name_many' };
    return named[0] ? { match: 'name', id: named[0].id } : { match: 'none' };
  }
  return { matchOf };
}
