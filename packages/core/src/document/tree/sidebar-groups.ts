/*
 * Sorts top-level page trees into the sections of the sidebar: one for each project, then the
 * shared pages, then the private ones. Headings start with empty `roots`, and the trees are pushed
 * into them in the order given, so the caller's sorting is kept.
 */
import { PRIVATE_PLACE_LABEL } from '../../sharing/place-groups';
import { compareNames } from '../../text/compare-names';
import type { NamedEntry, RootGroup } from '../page-reach';
import type { PageTreeNode } from './page-tree';

const SHARED_TITLE = '與我共用';

/** A section of the sidebar with its page trees. */
export interface SidebarGroup {
  /**
   * Unique among the sections: `shared`, `private`, or `project:` and the id. The prefix keeps a
   * project's id from clashing with the other two.
   */
  key: string;
  group: RootGroup;
  projectId: string | null;
  title: string;
  roots: PageTreeNode[];
}

/** Projects and 私人 are included even if they are empty, because pages can be added there. */
export function sidebarGroupsOf(
  roots: readonly PageTreeNode[],
  projects: readonly NamedEntry[],
): SidebarGroup[] {
  const byProject = new Map(projects.map((project) => [project.id, projectHeading(project)]));
  const shared = heading('shared', SHARED_TITLE);
  const own = heading('private', PRIVATE_PLACE_LABEL);

  for (const root of roots) {
    if (root.group !== 'project') {
      (root.group === 'shared' ? shared : own).roots.push(root);
    } else if (root.project) {
      // A project that is not in `projects` gets its heading from its first page; later pages find
      // it by id.
      const under = byProject.get(root.project.id) ?? projectHeading(root.project);
      byProject.set(root.project.id, under);
      under.roots.push(root);
    }
  }

  // The key decides between equal names, so their order does not depend on the input.
  const sorted = [...byProject.values()].sort(
    (first, second) => compareNames(first.title, second.title) || first.key.localeCompare(second.key),
  );
  return [...sorted, ...(shared.roots.length > 0 ? [shared] : []), own];
}

function heading(group: RootGroup, title: string): SidebarGroup {
  return { key: group, group, projectId: null, title, roots: [] };
}

function projectHeading({ id, name }: NamedEntry): SidebarGroup {
  return { key: `project:${id}`, group: 'project', projectId: id, title: name, roots: [] };
}

/** The title of the section that contains the page. */
export function groupTitleOf({ group, project }: Pick<PageTreeNode, 'group' | 'project'>): string {
  if (group === 'project') return project?.name ?? '';
  return group === 'shared' ? SHARED_TITLE : PRIVATE_PLACE_LABEL;
}
