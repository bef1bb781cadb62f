import type { MediaAccess } from './asset/asset';

interface Listed {
  access?: Partial<MediaAccess> | null;
}

export interface MediaGroup<Item> {
  /** "private", "shared" or "project:" with the project's id. */
  key: string;
  title: string;
  items: Item[];
}

/** Where a row is listed. A site-wide row belongs to no group. */
export function mediaGroupOf(access: Listed['access']): { key: string; title: string } | null {
  const { group, project } = access ?? {};
  if (group === 'private') return { key: 'private', title: '私人' };
  if (group === 'project' && project) return { key: `project:${project.id}`, title: project.name };
  // A project in the trash leaves its rows to those whom they are shared with.
  return group ? { key: 'shared', title: '分享' } : null;
}

/** 私人 first, then 分享, then each project by its name. */
export function mediaGroups<Item extends Listed>(items: readonly Item[]): MediaGroup<Item>[] {
  const groups = new Map<string, MediaGroup<Item>>();
  for (const item of items) {
    const group = mediaGroupOf(item.access);
    if (!group) continue;
    const listed = groups.get(group.key);
    if (listed) listed.items.push(item);
    else groups.set(group.key, { ...group, items: [item] });
  }
  return [...groups.values()].sort(
    (one, other) =>
      rankOf(one) - rankOf(other) ||
      one.title.localeCompare(other.title, 'zh-TW') ||
      (one.key < other.key ? -1 : 1),
  );
}

/** The heading before the row at `index`: rows come in the order of their groups, and a page may go on with one. */
export function groupHeadingBefore(items: readonly Listed[], index: number): string | null {
  const group = mediaGroupOf(items[index]?.access);
  return group && group.key !== mediaGroupOf(items[index - 1]?.access)?.key ? group.title : null;
}

const rankOf = ({ key }: { key: string }) => ['private', 'shared'].indexOf(key) + 1 || 3;
