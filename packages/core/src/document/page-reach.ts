import { isRecord } from '../value/is-record';

const PAGE_RIGHTS = ['view', 'edit', 'manage'] as const;
export type PageRight = (typeof PAGE_RIGHTS)[number];

const ROOT_GROUPS = ['project', 'shared', 'private'] as const;
export type RootGroup = (typeof ROOT_GROUPS)[number];

export interface ShareRoot {
  id: string;
  /** The person's permission for the pages that use this Grant List. */
  word: PageRight;
  can_delete: boolean;
}

export interface PageTree {
  root_id: string;
  group: RootGroup;
  project_id: string | null;
}

export interface NamedEntry {
  id: string;
  name: string;
}

/** Which pages a person may open, and with which permission. It comes with each Sync Token. */
export interface PageReach {
  share_roots: ShareRoot[];
  trees: PageTree[];
  projects: NamedEntry[];
  people: NamedEntry[];
}

/** Used until the device knows which pages the person may open. */
export const NO_REACH: PageReach = { share_roots: [], trees: [], projects: [], people: [] };

/**
 * Null if any part is broken. Only the known fields are kept, always in the same order, so that equal values give equal
 * JSON.
 */
export function parsePageReach(value: unknown): PageReach | null {
  if (!isRecord(value)) return null;
  const share_roots = listOf(value.share_roots, shareRootOf);
  const trees = listOf(value.trees, treeOf);
  const projects = listOf(value.projects, namedOf);
  const people = listOf(value.people, namedOf);
  return share_roots && trees && projects && people ? { share_roots, trees, projects, people } : null;
}

function listOf<Entry>(value: unknown, entryOf: (value: unknown) => Entry | null): Entry[] | null {
  if (!Array.isArray(value)) return null;
  const entries = value.map(entryOf);
  return entries.every((entry) => entry !== null) ? entries : null;
}

function shareRootOf(value: unknown): ShareRoot | null {
  if (!isRecord(value) || typeof value.id !== 'string') return null;
  const word = PAGE_RIGHTS.find((each) => each === value.word);
  return word ? { id: value.id, word, can_delete: value.can_delete === true } : null;
}

function treeOf(value: unknown): PageTree | null {
  if (!isRecord(value) || typeof value.root_id !== 'string') return null;
  const { root_id, project_id } = value;
  const group = ROOT_GROUPS.find((each) => each === value.group);
  if (!group || (project_id !== null && typeof project_id !== 'string')) return null;
  return { root_id, group, project_id };
}

function namedOf(value: unknown): NamedEntry | null {
  if (!isRecord(value) || typeof value.id !== 'string' || typeof value.name !== 'string') return null;
  return { id: value.id, name: value.name };
}
