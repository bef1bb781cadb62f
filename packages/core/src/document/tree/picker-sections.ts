import type { RootGroup } from '../page-reach';
import type { SidebarPageRow } from './page-rows';
import { nestByParent, subtreeOf } from './page-tree';
import { shownTreeRows, type ShownTreeRow } from './shown-tree-rows';
import { sidebarGroupsOf } from './sidebar-groups';

export interface PickerSection {
  label: string;
  rows: ShownTreeRow[];
}

const LABELS: [RootGroup, string][] = [
  ['project', '專案'],
  ['shared', '與我共用'],
  ['private', '私人'],
];

/**
 * The sections of the page picker, in the order of the sidebar. All projects are in one section. Empty sections are
 * left out.
 */
export function pickerSections(
  pages: readonly SidebarPageRow[],
  excludeIds: readonly string[],
  folded: ReadonlySet<string>,
): PickerSection[] {
  const excluded = new Set(
    pages.filter(({ id }) => excludeIds.includes(id)).flatMap((page) => subtreeOf(pages, page)),
  );
  const headings = sidebarGroupsOf(nestByParent(pages.filter((page) => !excluded.has(page))), []);
  return LABELS.map(([group, label]) => {
    const roots = headings.flatMap((heading) => (heading.group === group ? heading.roots : []));
    return { label, rows: shownTreeRows(roots, folded) };
  }).filter(({ rows }) => rows.length > 0);
}

/** The name of the page's project. Empty if it has none, or if the person may not see the name. */
export const projectTagOf = (page: Pick<SidebarPageRow, 'project'>) => page.project?.name ?? '';
