/*
 * Holds the fixed descriptions of the sidebar's sections, the texts and places for adding pages,
 * and the key names for fold state and section order. Flat sections are plain lists, while tree
 * sections follow the root groups that sidebarGroupsOf builds. The heading functions take such a
 * group and need only three of its fields.
 */
import { PRIVATE_PLACE } from '../../permission/permission-answer';
import type { NamedEntry, RootGroup } from '../page-reach';
import { shownPageTitle } from '../page-title';
import type { SidebarGroup } from './sidebar-groups';

export type FlatSectionKind = 'favorite' | 'recent' | 'archived' | 'trash';

export interface FlatSection {
  shape: 'flat';
  kind: FlatSectionKind;
  title: string;
  foldKey: string;
  defaultCollapsed: boolean;
  /** False for deleted pages, which can only be restored or deleted for good. */
  opensRows: boolean;
}

export interface TreeSection {
  shape: 'tree';
  kind: RootGroup;
  defaultCollapsed: boolean;
}

/**
 * The record type demands an entry for each kind. `flat` can be called here, above its definition,
 * because function declarations are hoisted.
 */
const FLAT_SECTIONS: Record<FlatSectionKind, FlatSection> = {
  favorite: flat('favorite', { title: '最愛', defaultCollapsed: false, opensRows: true }),
  recent: flat('recent', { title: '最近編輯', defaultCollapsed: false, opensRows: true }),
  archived: flat('archived', { title: '封存', defaultCollapsed: true, opensRows: true }),
  trash: flat('trash', { title: '已刪除', defaultCollapsed: true, opensRows: false }),
};

const TREE_SECTIONS: Record<RootGroup, TreeSection> = {
  project: { shape: 'tree', kind: 'project', defaultCollapsed: true },
  shared: { shape: 'tree', kind: 'shared', defaultCollapsed: true },
  private: { shape: 'tree', kind: 'private', defaultCollapsed: true },
};

export const flatSection = (kind: FlatSectionKind) => FLAT_SECTIONS[kind];
export const treeSection = (kind: RootGroup) => TREE_SECTIONS[kind];

type Heading = Pick<SidebarGroup, 'group' | 'projectId' | 'title'>;

/**
 * The accessible name of a section's "+". Null if it has none. `projects` are those of which the person is a member.
 */
export function headingAddLabel(
  heading: Heading,
  projects: readonly NamedEntry[],
  online: boolean,
): string | null {
  if (!online || heading.group === 'shared') return null;
  if (heading.group === 'private') return '新增私人頁面';
  // Pages can bring in the heading of a project of which the person is no member, so membership is
  // looked up here. It goes by id, since two projects may have the same name.
  return projects.some(({ id }) => id === heading.projectId) ? `在「${heading.title}」新增頁面` : null;
}

/** The place for new pages of a section. Null for 與我共用. */
export const headingPlace = ({ group, projectId }: Heading) =>
  group === 'private' ? PRIVATE_PLACE : projectId;

export const forceDeleteQuestion = (title: string) =>
  `永久刪除「${shownPageTitle(title)}」？此動作無法復原。`;

export const DOCUMENT_SIDEBAR_KEY = 'document:sidebar';
/**
 * For person `7` and group `project:3` this gives `document:u7:project:3Collapsed`.
 */
export const treeSectionFoldKey = (personId: string, groupKey: string) =>
  `document:u${personId}:${groupKey}Collapsed`;
export const sectionOrderKey = (personId: string) => `document:u${personId}:sectionOrder`;
/**
 * Contains no person id, unlike the two keys above: `shared` gives `document:sharedFoldedIds`.
 */
export const treeFoldKey = (groupKey: string) => `document:${groupKey}FoldedIds`;

/**
 * Derives the fold key from the kind, so `recent` gets `document:recentCollapsed`. The type of
 * `own` leaves out the three fields set here, because the spread comes last and would overwrite
 * them.
 */
function flat(kind: FlatSectionKind, own: Omit<FlatSection, 'shape' | 'kind' | 'foldKey'>): FlatSection {
  return { shape: 'flat', kind, foldKey: `document:${kind}Collapsed`, ...own };
}
