import { compactJson } from '@velmora/core/json/readable-json';
import type { Clipboard } from '@velmora/core/platform/platform-interfaces';
import { checkGraphText } from '@velmora/core/workflow/graph-clipboard/check-graph';
import { mergeGraph } from '@velmora/core/workflow/graph-clipboard/merge-graph';
import { pickGraph } from '@velmora/core/workflow/graph-clipboard/pick-graph';
import { removeNodes } from '@velmora/core/workflow/graph/graph-edits';
import { heldNodesFinder, startAtTypeVersions } from '@velmora/core/workflow/graph/type-versions';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { wholeTextKeysOf } from '@velmora/core/workflow/node-form/field-values';
import type { NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { withOwnSecrets } from '@velmora/core/workflow/transfer/without-secrets';
import type { GraphStore } from './graph-store';

export const COPY_FAILED = '複製失敗，請再試一次。';
export const NO_WORKFLOW_TEXT = '貼上的內容不是工作流，沒有加上任何節點。';
export const NO_NODE_TYPES = '節點類型讀取失敗，現在不能貼上。請重新整理後再試一次。';

/** The site uses the first version of the type for nodes without a version. */
const VERSION_OF_NONE = 1;

export interface CanvasClipboardParts {
  graph: GraphStore;
  clipboard: Clipboard;
  typeOf: NodeTypeLookup;
  /** Waits for the node types. Returns whether they could be read. */
  typesRead(): Promise<boolean>;
}

export interface PasteOutcome {
  /** The names of the new nodes. */
  added: string[];
  /** The error message, or an empty text. */
  trouble: string;
}

export type CanvasClipboard = ReturnType<typeof createCanvasClipboard>;

/**
 * Copies and pastes the nodes of a canvas. The clipboard gets the text of a workflow, which can also be saved as a
 * file. `copy` and `cut` return an error message or an empty text.
 */
export function createCanvasClipboard({ graph: store, clipboard, typeOf, typesRead }: CanvasClipboardParts) {
  const textOf = (names: Iterable<string>) => {
    const picked = pickGraph(store.getState().graph, names);
    return compactJson({ ...picked, nodes: picked.nodes.map(withVersion) });
  };

  const copy = async (names: readonly string[]) => {
    if (names.length === 0) return '';
    try {
      return (await clipboard.writeText(textOf(names))) ? '' : COPY_FAILED;
    } catch {
      return COPY_FAILED;
    }
  };

  /** Gives nodes that are also in this graph their passwords back, because an exported file contains none. */
  const withSecrets = (incoming: WorkflowGraph): WorkflowGraph => {
    const heldNodeOf = heldNodesFinder(incoming, store.getState().graph);
    const nodes = incoming.nodes.map((node) => {
      const [type, held] = [typeOf(node.type), heldNodeOf(node)?.parameters];
      return type && held ? { ...node, parameters: withOwnSecrets(node.parameters ?? {}, held, type) } : node;
    });
    return { ...incoming, nodes };
  };

  const add = (incoming: WorkflowGraph, at: GraphNode['position']) => {
    const { graph, added } = mergeGraph(store.getState().graph, incoming, at, (node) =>
      wholeTextKeysOf(typeOf(node.type)),
    );
    if (added.length > 0) store.getState().edit(graph);
    return added;
  };

  return {
    textOf,
    copy,

    async cut(names: readonly string[]): Promise<string> {
      const { graph, loadCount } = store.getState();
      const cutIds = new Set(pickGraph(graph, names).nodes.map(({ id }) => id));
      const trouble = await copy(names);
      const now = store.getState();
      if (trouble !== '' || now.loadCount !== loadCount) return trouble;
      // A node may have been renamed while the clipboard was written.
      const left = now.graph.nodes.filter(({ id }) => cutIds.has(id)).map(({ name }) => name);
      if (left.length > 0) now.edit(removeNodes(now.graph, left));
      return '';
    },

    async paste(text: string, at: GraphNode['position']): Promise<PasteOutcome> {
      if (text.trim() === '') return { added: [], trouble: '' };
      const check = checkGraphText(text);
      if (!check.ok) return { added: [], trouble: NO_WORKFLOW_TEXT };

      const { loadedFor } = store.getState();
      const hasTypes = await typesRead();
      if (store.getState().loadedFor !== loadedFor) return { added: [], trouble: '' };
      if (!hasTypes) return { added: [], trouble: NO_NODE_TYPES };
      return { added: add(startAtTypeVersions(withSecrets(check.graph), typeOf), at), trouble: '' };
    },

    duplicate: (names: Iterable<string>, at: GraphNode['position']): string[] =>
      add(pickGraph(store.getState().graph, names), at),
  };
}

const withVersion = (node: GraphNode): GraphNode =>
  typeof node.typeVersion === 'number' ? node : { ...node, typeVersion: VERSION_OF_NONE };
