import { failedRead, heldRows, type Read } from '@velmora/core/async/read';
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import type { StoreApi } from 'zustand/vanilla';
import { useStore } from 'zustand';
import type { EditorState } from './editor-store';

/** The node types as a `Read`, so that a list which was not read is not taken for an empty one. */
export function useNodeTypes(editor: StoreApi<EditorState>): Read<readonly NodeType[]> {
  const types = useStore(editor, (state) => state.nodeTypes);
  const hasFailed = useStore(editor, (state) => state.typesFailed);
  const again = () => void editor.getState().nodeTypesRead();
  return heldRows(types, false, hasFailed && failedRead('讀不到節點的種類。', again));
}
