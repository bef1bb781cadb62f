import { matchPath } from './route';
import { pagesOf } from './sync-service/page-reach-of';
import type { PersonRow, SiteTables } from './tables';

/** Who may join which channels. A channel that stands in no row is refused to everybody. */
const LIVE_CHANNELS: LiveChannel[] = [
  { name: 'App.User.User.:personId', admits: (person, { personId }) => person.id === personId },
  {
    name: 'document.page.:pageId',
    isPresence: true,
    admits: (person, { pageId }, tables) => pagesOf(tables, person.id).some(({ id }) => id === pageId),
  },
];

interface LiveChannel {
  /** Without the protocol's prefix; `:name` stands for one part. */
  name: string;
  isPresence?: boolean;
  admits(person: PersonRow, parts: Record<string, string>, tables: SiteTables): boolean;
}

export function mayJoin(person: PersonRow, fullName: string, tables: SiteTables): boolean {
  const [, kind, name] = /^(private|presence)-(.+)$/.exec(fullName) ?? [];
  if (!name) return false;
  const asPath = (channel: string) => channel.replaceAll('.', '/');
  return LIVE_CHANNELS.some((channel) => {
    const parts = matchPath(asPath(channel.name), asPath(name));
    return (
      parts !== null &&
      (kind === 'presence') === Boolean(channel.isPresence) &&
      channel.admits(person, parts, tables)
    );
  });
}
