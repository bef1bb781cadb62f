import type { SiteRows } from '../../kit/feature';
import type { Site } from '../../kit/site';
import type { Table } from '../../kit/table';
import type { Belonging } from './grantees';

type OwnedRow = Belonging & { id: string };
type TableOfThings = {
  [Name in keyof SiteRows]: SiteRows[Name] extends Pick<OwnedRow, 'id' | 'ownerId'> ? Name : never;
}[keyof SiteRows];

/**
 * Returns the functions with which `definePermissions` reads and changes the owner and the place of things, for a kind
 * whose table has both as columns.
 */
export function ownerAndPlaceIn(name: TableOfThings) {
  const tableOf = ({ tables }: Site) => tables[name] as unknown as Table<OwnedRow>;
  return {
    find: (site: Site, id: string) => tableOf(site).get(id),
    write: (site: Site, id: string, belonging: Belonging) => void tableOf(site).patch(id, belonging),
    idsIn: (site: Site, projectId: string) =>
      tableOf(site)
        .where({ projectId })
        .map(({ id }) => id),
    giveRest(site: Site, from: Belonging, heirId: string): void {
      for (const { id } of tableOf(site).where(from)) tableOf(site).patch(id, { ownerId: heirId });
    },
  };
}
