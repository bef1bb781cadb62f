import { namesOnSite, type NamesOnSite } from '@velmora/core/workflow/graph/names-on-site';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useEditorStore } from '../../contexts/editor-context';

/** By these names the site is asked about the nodes of the open workflow. */
export function useNamesOnSite(): NamesOnSite {
  const editor = useEditorStore();
  const saved = useStore(editor, ({ workflow }) => workflow?.graph ?? null);
  const graph = useGraph(editor.getState().graph, (state) => state.graph);
  return useMemo(() => namesOnSite(saved, graph), [saved, graph]);
}
