import type { ReadControl } from '../tab-page/page-driver';

/** A node of a page's accessibility tree. */
export interface PageNode {
  role: string;
  name: string;
  value: string;
  readonly ignored: boolean;
  readonly properties: readonly NodeProperty[];
  readonly backendNodeId: number | undefined;
  /** Undefined in the main frame. */
  readonly frameId: string | undefined;
  parent?: PageNode;
  children: PageNode[];
  /** Only set on a control. */
  read?: ReadControl;
  /** For an element whose frame was not read, the reason for that. */
  frameNote?: string;
}

export interface NodeProperty {
  readonly name: string;
  readonly value: {
    readonly value?: unknown;
    readonly relatedNodes?: readonly { readonly backendDOMNodeId: number }[];
  };
}

/** The fields that a person types in. The capitalized roles are Chrome's own. */
export const TYPED_ROLES = new Set([
  'textbox',
  'searchbox',
  'combobox',
  'spinbutton',
  'Date',
  'DateTime',
  'InputTime',
]);

/** The elements that a person acts on. Only these get a reference. */
export const INTERACTIVE_ROLES = new Set([
  ...TYPED_ROLES,
  'button',
  'link',
  'checkbox',
  'radio',
  'switch',
  'slider',
  'listbox',
  'option',
  'menuitem',
  'menuitemcheckbox',
  'menuitemradio',
  'tab',
  'treeitem',
  'ColorWell',
  'DisclosureTriangle',
  'DisclosureTriangleGrouped',
]);

/** Walks depth-first without recursion, since a page's tree can have any depth. */
export function* walk(starts: readonly PageNode[], counts: (node: PageNode) => boolean = () => true) {
  const stack = starts.toReversed().map((node) => ({ node, depth: 0 }));
  for (let next = stack.pop(); next; next = stack.pop()) {
    const isCounted = counts(next.node);
    if (isCounted) yield next;
    const depth = next.depth + (isCounted ? 1 : 0);
    for (const node of next.node.children.toReversed()) stack.push({ node, depth });
  }
}
