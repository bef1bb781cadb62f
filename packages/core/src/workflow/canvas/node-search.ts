import type { NodeType } from '../node-form/node-type';

export interface NodeSection {
  key: string;
  /** Empty for a section without a heading. */
  label: string;
  types: readonly NodeType[];
}

export interface NodeSearchResult {
  sections: readonly NodeSection[];
  nothingFound: boolean;
}

/** The groups of node types, in the order of the site. */
export const GROUPS = [
  { key: 'trigger', label: '觸發' },
  { key: 'core', label: '流程' },
  { key: 'action', label: '動作' },
  { key: 'transform', label: '轉換' },
];

/** The content of 「新增節點」: all types by group, or the results of a search in a single section. */
export function searchSections(types: readonly NodeType[], words: string): NodeSearchResult {
  if (words.trim() === '') return { sections: groupNodeTypes(types), nothingFound: false };
  const found = searchNodeTypes(types, words);
  return { sections: [{ key: 'found', label: '', types: found }], nothingFound: found.length === 0 };
}

const groupNodeTypes = (types: readonly NodeType[]): NodeSection[] =>
  GROUPS.map((group) => ({
    ...group,
    types: searchNodeTypes(types, '').filter((type) => type.group === group.key),
  })).filter((section) => section.types.length > 0);

/** The types that a person may add and that contain the text, in the order of the site. */
export function searchNodeTypes(types: readonly NodeType[], words: string): NodeType[] {
  const wanted = words.trim().toLowerCase();
  const contains = (text: string) => text.toLowerCase().includes(wanted);
  return types.filter(
    ({ runnable, listed, label, description, name }) =>
      runnable && listed && [label, description, name].some(contains),
  );
}
