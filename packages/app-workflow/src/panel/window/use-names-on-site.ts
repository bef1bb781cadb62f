import { namesOnSite, type NamesOnSite } from '@velmora/core/workflow/graph/names-on-site';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useEditorStore } from '../../contexts/editor-context';

/**
 * Returns the names by which the site knows the nodes of the open workflow. It learns a new name only with the next
 * save.
 */
export function useNamesOnSite(): NamesOnSite {
  const editor = useEditorStore();
  const saved = useStore(editor, ({ workflow }) => workflow?.graph ?? null);
  const graph = useGraph(editor.getState().graph, (state) => state.graph);
  return useMemo(() => namesOnSite(saved, graph), [saved, graph]);
}
