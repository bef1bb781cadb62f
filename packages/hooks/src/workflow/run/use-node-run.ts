import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';
import {
  nodeRunFor,
  type NodePlace,
  type NodeRunState,
  type NodeRunStore,
  type NodeRunView,
} from './node-run';

/** What the open node shows of its runs, and the functions for running it and choosing a pass. */
export function useNodeRun(
  store: NodeRunStore,
  node: NodePlace | null,
): NodeRunView & Pick<NodeRunState, 'run' | 'pick'> {
  const view = useStore(
    store,
    useShallow((state) => nodeRunFor(state, node)),
  );
  const { run, pick } = store.getState();
  return { ...view, run, pick };
}
