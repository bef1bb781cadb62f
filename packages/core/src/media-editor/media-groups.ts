import { compareNames } from '../text/compare-names';
import type { MediaAccess } from './asset/asset';

interface Listed {
  access?: Partial<MediaAccess> | null;
}

export interface MediaGroup<Item> {
  /** "private", "shared", or "project:" with the id of the project. Empty for site-wide items. */
  key: string;
  title: string;
  items: Item[];
}

/** The group in which an item is listed. Null for a site-wide item. */
function mediaGroupOf(access: Listed['access']): { key: string; title: string } | null {
  const { group, project } = access ?? {};
  if (group === 'private') return { key: 'private', title: '私人' };
  if (group === 'project' && project) return { key: `project:${project.id}`, title: project.name };
  // If its project is in the trash, an item is listed as shared for the people who still have access.
  return group ? { key: 'shared', title: '分享' } : null;
}

const SITE_WIDE = { key: '', title: '' };

/** The groups in the order in which the list contains them. That of the site-wide items has no title. */
export function groupsAsListed<Item extends Listed>(items: readonly Item[]): MediaGroup<Item>[] {
  const groups = new Map<string, MediaGroup<Item>>();
  for (const item of items) {
    const group = mediaGroupOf(item.access) ?? SITE_WIDE;
    const listed = groups.get(group.key);
    if (listed) listed.items.push(item);
    else groups.set(group.key, { ...group, items: [item] });
  }
  return [...groups.values()];
}

/** Replaces an item. If it has got into another group, it comes first there, so that no group changes its place. */
export function withReplaced<Item extends Listed & { id: string }>(
  items: readonly Item[],
  changed: Item,
): Item[] {
  const keyOf = ({ access }: Item) => mediaGroupOf(access)?.key;
  const before = items.find(({ id }) => id === changed.id);
  if (!before || keyOf(before) === keyOf(changed))
    return items.map((item) => (item === before ? changed : item));
  const others = items.filter((item) => item !== before);
  const place = others.findIndex((item) => keyOf(item) === keyOf(changed));
  return others.toSpliced(place === -1 ? others.length : place, 0, changed);
}

/** The groups in the order 私人, 分享, then the projects by name. Site-wide items are left out. */
export const mediaGroups = <Item extends Listed>(items: readonly Item[]): MediaGroup<Item>[] =>
  groupsAsListed(items)
    .filter(({ key }) => key !== SITE_WIDE.key)
    .sort(
      (one, other) =>
        rankOf(one) - rankOf(other) || compareNames(one.title, other.title) || (one.key < other.key ? -1 : 1),
    );

const rankOf = ({ key }: { key: string }) => ['private', 'shared'].indexOf(key) + 1 || 3;
