import { failedRead, heldRows, type Read } from '@velmora/core/async/read';
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import type { StoreApi } from 'zustand/vanilla';
import { useStore } from 'zustand';
import type { EditorState } from './editor-store';

/** The node types, for a screen that must not take a list that was not read for an empty one. */
export function useNodeTypes(editor: StoreApi<EditorState>): Read<readonly NodeType[]> {
  const types = useStore(editor, (state) => state.nodeTypes);
  const hasFailed = useStore(editor, (state) => state.typesFailed);
  const again = () => void editor.getState().nodeTypesRead();
  return heldRows(types, false, hasFailed && failedRead('讀不到節點的種類。', again));
}
